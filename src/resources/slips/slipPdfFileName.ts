/**
 * Makes a lowercase PDF file name from the requested name or the slips' title; this one serves
 * when no letter or digit is left.
 */
const fallback = 'nimbra-borrowing-transactions';

export function slipPdfFileName(requested: string, slips: readonly { title: string }[]): string {
  const title =
    slips.length > 1 ? 'Nimbra borrowing transactions' : slips[0]?.title || 'Nimbra transaction slip';
  // The ending goes first, so that "Report.PDF" doesn't become "report.pdf.pdf".
  const name = (requested || title)
    .normalize('NFC')
    .replace(/\.pdf$/i, '')
    .replace(/[^\p{L}\p{N}._-]+/gu, '-')
    .replace(/^-+|-+$/g, '')
    .toLowerCase();
  return `${/[\p{L}\p{N}]/u.test(name) ? name : fallback}.pdf`;
}
