/*
 * Builds the text of an OPF package with CRLF line ends and puts the caller's bytes unchanged at
 * the end of the x-metadata block. Four manifest items appear in the spine, and the second of them
 * takes its background from a fifth item that the spine does not list. The album test compares the
 * size and MD5 of a package saved from this text, so even a changed blank here makes that
 * comparison fail.
 */
#pragma once

#include <QByteArray>

// The album of the writer's own test, with the options that every album on a CD has.
inline QByteArray SummerPackage(const QByteArray &options)
{
    // The options have to be whole meta elements that bring their own line ends. An empty array
    // leaves just the two metas written here.
    return "<?xml version = \"1.0\" encoding = \"UTF-8\"?>\r\n\r\n"
           "<package unique-identifier = \"{BA6924C0-7DC1-11D4-8A6F-0080C7E70573}\">\r\n"
           "   <metadata>\r\n      <dc-metadata>\r\n"
           "          <dc:Title>Unknown</dc:Title>\r\n"
           "          <dc:Subject>Unknown</dc:Subject>\r\n"
           "          <dc:Description/>\r\n      </dc-metadata>\r\n      <x-metadata>\r\n"
           "          <meta name = \"background_music\" content = \"yes\">\r\n"
           "              <item href = \"Summer_opf_files/song.mp3\"/>\r\n"
           "          </meta>\r\n"
           "          <meta name = \"openbook\" content = \"no\"/>\r\n"
        + options
        + "      </x-metadata>\r\n   </metadata>\r\n   <manifest>\r\n"
          "       <item id = \"item0\" href = \"Summer_opf_files/front.flp\" media-type = "
          "\"application/x-flp\"/>\r\n"
          "       <item id = \"item1\" href = \"Summer_opf_files/beach.jpg\" media-type = "
          "\"application/x-flp\"/>\r\n"
          "       <item id = \"resource1_0_0\" href = \"Summer_opf_files/paper.jpg\" "
          "media-type = \"application/x-resource\"/>\r\n"
          "       <item id = \"item2\" href = \"\" media-type = \"application/x-toc\"/>\r\n"
          "       <item id = \"item3\" href = \"Summer_opf_files/back.flp\" media-type = "
          "\"application/x-flp\"/>\r\n"
          "   </manifest>\r\n   <spine>\r\n"
          "       <itemref idref = \"item0\" index = \"no\" pageside = \"right\" />\r\n"
          "       <itemref idref = \"item1\" page_background = \"tiled:yes "
          "texture:resource1_0_0\" />\r\n"
          "       <itemref idref = \"item2\" index = \"no\" />\r\n"
          "       <itemref idref = \"item3\" index = \"no\" pageside = \"left\" />\r\n"
          "   </spine>\r\n</package>\r\n";
}
