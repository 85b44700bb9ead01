/**
 * Gathers the fonts, fills, borders and number formats that a spreadsheet's cells ask for and
 * writes them as its style sheet. Asking for a look stores its parts, unless an equal one is
 * there, and returns the position of their combination. The lists only grow, so numbers handed out
 * earlier stay valid. Write the sheet after the last look has been asked for, since a later one
 * would be missing from it.
 */
export type Look = {
  size?: number;
  bold?: boolean;
  italic?: boolean;
  /** RGB, such as DFE4E8 */
  fill?: string;
  border?: 'box' | 'bottom';
  align?: 'left' | 'center' | 'right';
  low?: boolean;
  wrap?: boolean;
  format?: string;
};

const side = (name: string, isDrawn: boolean) =>
  isDrawn ? `<${name} style="thin"><color rgb="FF6D7580"/></${name}>` : `<${name}/>`;

function borderOf(border: Look['border']): string {
  // The format prescribes this order of sides. A box matches all four, while 'bottom' matches only
  // the side of that name.
  const sides = ['left', 'right', 'top', 'bottom'].map((name) =>
    side(name, border === 'box' || border === name),
  );
  return `<border>${sides.join('')}<diagonal/></border>`;
}

/** Collects the looks of a workbook's cells; each gets the number by which cells name it. */
export function workbookStyles() {
  const looks: string[] = [];
  const parts = {
    fonts: ['<font><sz val="9"/><name val="Arial"/></font>'],
    // The first two are the format's own.
    fills: [
      '<fill><patternFill patternType="none"/></fill>',
      '<fill><patternFill patternType="gray125"/></fill>',
    ],
    borders: [borderOf(undefined)],
    formats: [] as string[],
  };
  // Entries are compared as text, so two looks that lead to the same markup share one number.
  const indexIn = (list: string[], entry: string) => {
    if (!list.includes(entry)) list.push(entry);
    return list.indexOf(entry);
  };

  // An empty look finds the first font, fill and border, all at 0, and if asked for first it
  // returns 1.
  function styleOf({ size = 9, bold, italic, fill, border, align, low, wrap, format }: Look): number {
    const weight = `${bold ? '<b/>' : ''}${italic ? '<i/>' : ''}`;
    const font = indexIn(parts.fonts, `<font>${weight}<sz val="${size}"/><name val="Arial"/></font>`);
    const colour = `<fgColor rgb="FF${fill}"/><bgColor indexed="64"/>`;
    const filled = fill
      ? indexIn(parts.fills, `<fill><patternFill patternType="solid">${colour}</patternFill></fill>`)
      : 0;
    const edge = indexIn(parts.borders, borderOf(border));
    // Numbers below 164 belong to the format's built-in ones; the second distinct format gets 165.
    const number = format ? 164 + indexIn(parts.formats, format) : 0;
    // A text that is too long gets smaller rather than cut off.
    const fit = wrap ? 'wrapText="1"' : 'shrinkToFit="1"';
    const indent = align ? ' indent="1"' : '';
    const alignment = `<alignment horizontal="${align ?? 'center'}"${indent} vertical="${low ? 'bottom' : 'center'}" ${fit}/>`;
    const look = `<xf numFmtId="${number}" fontId="${font}" fillId="${filled}" borderId="${edge}" xfId="0" applyNumberFormat="1" applyFont="1" applyFill="1" applyBorder="1" applyAlignment="1">${alignment}</xf>`;
    // Position 0 is the plain style that xml() puts before the looks.
    return 1 + indexIn(looks, look);
  }

  function xml(): string {
    const list = (name: string, entries: string[]) =>
      `<${name} count="${entries.length}">${entries.join('')}</${name}>`;
    const formats = parts.formats.map(
      (code, index) => `<numFmt numFmtId="${164 + index}" formatCode="${code}"/>`,
    );
    const plain = '<xf numFmtId="0" fontId="0" fillId="0" borderId="0"/>';
    // The schema fixes the order of these elements.
    return [
      '<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">',
      list('numFmts', formats),
      list('fonts', parts.fonts),
      list('fills', parts.fills),
      list('borders', parts.borders),
      list('cellStyleXfs', [plain]),
      list('cellXfs', [plain.replace('/>', ' xfId="0"/>'), ...looks]),
      '<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles>',
      '</styleSheet>',
    ].join('');
  }
  return { styleOf, xml };
}
