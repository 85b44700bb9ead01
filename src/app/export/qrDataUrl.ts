export type QrOptions = {
  /** In pixels. */
  width?: number;
  /** The quiet zone around the code, in modules. */
  margin?: number;
  dark?: string;
  light?: string;
};

/** A QR code of the text, as the address of a picture. */
export async function qrDataUrl(
  text: string,
  { width = 240, margin = 2, dark = '#000000', light = '#ffffff' }: QrOptions = {},
): Promise<string> {
  const { toDataURL } = await import('qrcode');
  return toDataURL(text, { width, margin, errorCorrectionLevel: 'M', color: { dark, light } });
}
