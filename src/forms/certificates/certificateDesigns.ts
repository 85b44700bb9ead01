/** How the decorated certificates look, on the screen and in files. */

export const certificatePaperColor = '#fffef8';

/** The box in CSS pixels in which every decorated certificate is laid out: A-series paper on its side. */
export const certificateDesignBox = { width: 1000, height: 297_000 / 420 };

/** `ink` draws the frame, the title and the code; `accent` the finer lines. */
export const certificateDesigns = {
  attendance: { ink: '#2e7d32', accent: '#b8912f' },
  participation: { ink: '#0a4f91', accent: '#12807c' },
  appreciation: { ink: '#173e7a', accent: '#2f74c0' },
} as const;

export type CertificateDesign = keyof typeof certificateDesigns;

/** In pixels: long names get smaller letters. */
export function nameSize(name: string): number {
  if (name.length > 60) return 23;
  return name.length > 45 ? 27 : 32;
}
