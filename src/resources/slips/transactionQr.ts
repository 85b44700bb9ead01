/*
 * Builds the address that leads from a slip to its record, and the QR image of that address.
 * Because the image takes its text from the same function as the printed link, the two agree for
 * the same record.
 */
import { buildConfig } from '@/app/config/config';
import { type QrOptions, qrDataUrl } from '@/app/export/qrDataUrl';

export type SlipSystem = 'library' | 'inventory';

export type SlipRecord = { id?: number | null; slip_token?: string | null };

/** The pages that open the record which their address names. */
const pages: Record<SlipSystem, string> = {
  library: '/library/assignments',
  inventory: '/inventory/transactions',
};

export const transactionQrOptions: QrOptions = { width: 520, margin: 1 };

/** Leads from a printed slip back to its record. */
export function transactionVerificationUrl(system: SlipSystem, { id, slip_token }: SlipRecord): string {
  const transaction = String(Number(id ?? 0));
  // An empty token counts as missing: inventory record 7 is then named INVENTORY-7.
  const slip = (slip_token || `${system.toUpperCase()}-${transaction}`).trim();
  // URLSearchParams escapes the token, so an "&" in it can't start another parameter.
  return `${buildConfig.webOrigin}${pages[system]}?${new URLSearchParams({ transaction, slip })}`;
}

export function transactionQrDataUrl(system: SlipSystem, record: SlipRecord): Promise<string> {
  return qrDataUrl(transactionVerificationUrl(system, record), transactionQrOptions);
}
