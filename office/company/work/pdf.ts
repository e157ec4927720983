/** Letters that the built-in fonts of every PDF reader have; brackets and backslashes are part of the format. */
const shown = (text: string) => text.replace(/[^ -~\u00a0-\u00ff]/g, '?').replace(/[\\()]/g, '\\$&');

const LINES_ON_A_PAGE = 46;

const pageText = (title: string, lines: string[]) =>
  [
    'BT /F1 18 Tf 56 780 Td',
    `(${shown(title)}) Tj /F1 11 Tf 0 -30 Td 15 TL`,
    ...lines.map((line) => `(${shown(line)}) Tj T*`),
    'ET',
  ].join('\n');

const inPages = (lines: string[]) =>
  Array.from({ length: Math.max(1, Math.ceil(lines.length / LINES_ON_A_PAGE)) }, (_, page) =>
    lines.slice(page * LINES_ON_A_PAGE, (page + 1) * LINES_ON_A_PAGE),
  );

/** A plain document with a title and lines of text: enough for what a practice office prints. */
export function createPdf(title: string, lines: string[]): Buffer {
  const pages = inPages(lines).map((part) => pageText(title, part));
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, page) => `${4 + page * 2} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...pages.flatMap((text, page) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Resources << /Font << /F1 3 0 R >> >> /Contents ${5 + page * 2} 0 R >>`,
      `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    ]),
  ];
  let body = '%PDF-1.4\n';
  const places = objects.map((content, index) => {
    const place = body.length;
    body += `${index + 1} 0 obj\n${content}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = `xref\n0 ${places.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  const end = `trailer\n<< /Size ${places.length + 1} /Root 1 0 R >>\nstartxref\n${body.length}\n%%EOF\n`;
  return Buffer.from(body + table + end, 'latin1');
}
