import { useCallback } from 'react';
import type { Edits } from '@/app/saving/useEdits';
import type { MarkRecord } from '../api';
import { captureDeviceLocation } from '../deviceLocation';

type Marks = Pick<Edits<MarkRecord>, 'put' | 'complete'>;

/** Where a beadle marks: the position is taken with the marks and goes with them, however late they are sent. */
export function usePositionedMarks({ put, complete }: Marks, required: boolean) {
  return useCallback(
    async (records: readonly MarkRecord[]): Promise<void> => {
      // Written down first; with a position they leave.
      put(records, { half: required });
      if (required) complete({ location: await captureDeviceLocation() });
    },
    [put, complete, required],
  );
}
