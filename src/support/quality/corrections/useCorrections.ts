import { useCallback, useState } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { useOperation } from '@/app/http/useOperation';
import type { DataQualityFinding } from '../../dataQuality';
import { type Editor, editorKind, openingFailures, prepareEditor } from './editor';

/** One editor at a time. `onOpened` makes room for it; a failure is told where it was asked for. */
export function useCorrections(scope: RequestScope, onOpened: () => void) {
  const { busy, outcome, run, clear } = useOperation();
  const [editor, setEditor] = useState<Editor | null>(null);
  const close = useCallback(() => setEditor(null), []);

  async function open(finding: DataQualityFinding) {
    let prepared: Editor | null = null;
    const read = async () => {
      prepared = await prepareEditor(finding, scope);
    };
    if (!(await run(finding.id, read, openingFailures[editorKind(finding)]))) return;
    onOpened();
    setEditor(prepared);
  }

  return {
    editor,
    open,
    close,
    opening: busy !== null,
    error: outcome?.failed ? outcome.text : '',
    /** What was being opened is no longer wanted. */
    cancel: clear,
  };
}

export type Corrections = ReturnType<typeof useCorrections>;
