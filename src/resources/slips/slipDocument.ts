import type { ReactNode } from 'react';

/** What stands in a box or a cell; nothing shows as a dash. */
type SlipValue = string | number | boolean | null | undefined;

export type SlipColumn<Row> = {
  label: string;
  /** A field of the row, or what is made of it. */
  value: (keyof Row & string) | ((row: Row) => SlipValue);
  /** A word takes no more room than it needs and never breaks; a few long lists don't narrow the other columns. */
  holds?: 'word' | 'list';
};

export type SlipSection = {
  title: string;
  text?: string | null;
  /** In place of the text. It knows no context of the screen. */
  content?: ReactNode;
};

/** A paper by which someone answers for something: a slip to sign, a register, a report. */
export type SlipDocument<Row extends object = object> = {
  title: string;
  subtitle?: string;
  school?: { school_name?: string | null; name?: string | null } | null;
  meta?: readonly (readonly [label: string, value: SlipValue])[];
  columns?: readonly SlipColumn<Row>[];
  rows?: readonly Row[];
  sections?: readonly SlipSection[];
  /** A code that leads to the record. */
  qrDataUrl?: string;
  /** The same address, to be read. */
  verificationUrl?: string;
};

export const valueText = (value: unknown): string => String(value ?? '—');
