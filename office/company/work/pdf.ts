const LINES_PER_PAGE = 46;

/** The built-in fonts only have the letters of Western European languages, so all others become "?". */
const escapeText = (text: string) => text.replace(/[^ -~\u00a0-\u00ff]/g, '?').replace(/[\\()]/g, '\\$&');

const createPageContent = (title: string, lines: string[]) =>
  [
    'BT /F1 18 Tf 56 780 Td',
    `(${escapeText(title)}) Tj /F1 11 Tf 0 -30 Td 15 TL`,
    ...lines.map((line) => `(${escapeText(line)}) Tj T*`),
    'ET',
  ].join('\n');

const splitIntoPages = (lines: string[]) =>
  Array.from({ length: Math.max(1, Math.ceil(lines.length / LINES_PER_PAGE)) }, (_, pageIndex) =>
    lines.slice(pageIndex * LINES_PER_PAGE, (pageIndex + 1) * LINES_PER_PAGE),
  );

/**
 * A PDF consists of numbered objects, and ends with a table of their positions in the file. Here, objects 1 to 3 are
 * the catalogue, the list of pages and the font. After them, each page has two objects: its properties and its content.
 */
export function createPdf(title: string, lines: string[]): Buffer {
  const pageContents = splitIntoPages(lines).map((pageLines) => createPageContent(title, pageLines));
  const pageReferences = pageContents.map((_, pageIndex) => `${4 + pageIndex * 2} 0 R`).join(' ');
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pageContents.length} /Kids [${pageReferences}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...pageContents.flatMap((content, pageIndex) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Resources << /Font << /F1 3 0 R >> >> /Contents ${5 + pageIndex * 2} 0 R >>`,
      `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    ]),
  ];
  let body = '%PDF-1.4\n';
  const tableEntries = objects.map((object, index) => {
    const position = body.length;
    body += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(position).padStart(10, '0')} 00000 n \n`;
  });
  const table = `xref\n0 ${tableEntries.length + 1}\n0000000000 65535 f \n${tableEntries.join('')}`;
  const end = `trailer\n<< /Size ${tableEntries.length + 1} /Root 1 0 R >>\nstartxref\n${body.length}\n%%EOF\n`;
  return Buffer.from(body + table + end, 'latin1');
}
