import { Download } from 'lucide-react';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import type { Actions } from '../../useActions';
import { printAllSlipsPdf, type SlipSource } from './listSlips';

type Props = {
  actions: Actions;
  disabled: boolean;
  sources: readonly SlipSource[];
  filename: string;
  /** What the file holds, such as "release slip(s)". */
  noun: string;
  /** Said when they can't be prepared. */
  fallback: string;
};

/** Saves the slips of whole lists, whatever the page shows of them. */
export function AllSlipsButton({ actions, disabled, sources, filename, noun, fallback }: Props) {
  const { school } = useWorkspace().nimbraContext;
  const save = () =>
    actions.perform({ title: 'All-dates PDF unavailable', fallback }, async () => {
      const saved = await printAllSlipsPdf(sources, school, filename);
      if (!saved) return undefined;
      return {
        type: 'success',
        title: 'PDF downloaded',
        text: `${saved.pages} ${noun} were saved in one file named ${saved.filename}. Check your browser Downloads.`,
      };
    });
  return (
    <Button variant="primary" icon={Download} disabled={disabled || actions.busy} onClick={save}>
      All dates · one PDF
    </Button>
  );
}
