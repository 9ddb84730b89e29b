/** Creates a simple PDF of text lines. PDF libraries are asynchronous, and work on records can't be. */
export function pdf(title: string, lines: string[]): Uint8Array {
  const width = 612;
  const height = 792;
  const margin = 56;
  const leading = 16;
  const perLine = 92;
  const perPage = Math.floor((height - 2 * margin) / leading) - 2;
  const wrapped = lines.flatMap(
    (line) => line.match(new RegExp(`.{1,${perLine}}(?=\\s|$)|\\S{${perLine}}`, 'g')) ?? [''],
  );
  const pages = Array.from({ length: Math.ceil(wrapped.length / perPage) || 1 }, (_, page) =>
    wrapped.slice(page * perPage, (page + 1) * perPage),
  );
  const shown = (text: string) =>
    `(${text
      .trim()
      .replace(/[–—]/g, '-')
      .replace(/[‘’]/g, "'")
      .replace(/[^ -~¡-ÿ]/g, '?')
      .replace(/[\\()]/g, '\\$&')})`;
  const text = (page: string[]) =>
    `BT /Bold 14 Tf ${margin} ${height - margin} Td ${shown(title)} Tj 0 -${2 * leading} Td /Plain 11 Tf ${leading} TL\n` +
    `${page.map((line) => `${shown(line)} Tj T*`).join('\n')}\nET`;

  const font = (name: string) => `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, page) => `${5 + 2 * page} 0 R`).join(' ')}]
    /MediaBox [0 0 ${width} ${height}] /Resources << /Font << /Plain 3 0 R /Bold 4 0 R >> >> >>`,
    font('Helvetica'),
    font('Helvetica-Bold'),
    ...pages.flatMap((page, index) => {
      const content = text(page);
      return [
        `<< /Type /Page /Parent 2 0 R /Contents ${6 + 2 * index} 0 R >>`,
        `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
      ];
    }),
  ];
  let file = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  file += `trailer << /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${table}\n%%EOF\n`;
  return Buffer.from(file, 'latin1');
}
