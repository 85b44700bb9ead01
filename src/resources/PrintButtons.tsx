import { Download, Printer } from 'lucide-react';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { printSlips } from './printSlips';
import type { SlipDocument } from './slips/slipDocument';

type Props<Row extends object> = {
  /** Called at the press; what it loads may take a while. */
  slips: () => readonly SlipDocument<Row>[] | Promise<readonly SlipDocument<Row>[]>;
  print?: string;
  pdf?: string;
  /** In full, where the labels leave out what is printed. */
  names?: { print: string; pdf: string };
  /** Says what could not be done, where the server doesn't. */
  fallback?: string;
  size?: 'md' | 'sm';
  disabled?: boolean;
};

/** One paper, or several, to print or to save as a PDF; before them stands why it failed. */
export function PrintButtons<Row extends object>({
  slips,
  print = 'Print',
  pdf = 'Download PDF',
  names,
  fallback = 'The document could not be prepared.',
  size,
  disabled,
}: Props<Row>) {
  const { busy, outcome, run } = useOperation();
  const start = (way: 'print' | 'pdf') =>
    run(way, () => printSlips(Promise.resolve(slips()), { pdf: way === 'pdf' }), fallback);
  return (
    <>
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      <Button
        icon={Printer}
        size={size}
        title={names?.print}
        aria-label={names?.print}
        busy={busy === 'print'}
        disabled={disabled || busy === 'pdf'}
        onClick={() => start('print')}
      >
        {print}
      </Button>
      <Button
        icon={Download}
        size={size}
        title={names?.pdf}
        aria-label={names?.pdf}
        busy={busy === 'pdf'}
        disabled={disabled || busy === 'print'}
        onClick={() => start('pdf')}
      >
        {pdf}
      </Button>
    </>
  );
}
