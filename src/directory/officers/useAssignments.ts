import { useState } from 'react';
import { replyStatus } from '@/app/http/send';
import type { Loaded } from '@/app/http/useLoad';
import { type Assignments, assignmentsWith, type Choices, choose } from './choices';

const isOvertaken = (failure: unknown) => replyStatus(failure) === 409;

/** Who holds which position on a board: as it was loaded, with what has been chosen here since. */
export function useAssignments<T>({ setData, reload }: Loaded<T>, stored: Assignments) {
  const [choices, setChoices] = useState<Choices>({});

  async function save(write: () => Promise<T>): Promise<void> {
    try {
      setData(await write());
      setChoices({});
    } catch (failure) {
      // The officers whom someone else has saved stand on the board by the time its user is told of them.
      if (isOvertaken(failure)) await reload();
      throw failure;
    }
  }

  return {
    assignments: assignmentsWith(choices, stored),
    isChanged: Object.keys(choices).length > 0,
    assign: (key: string, personId: string) => setChoices((was) => choose(was, stored, key, personId)),
    forget: () => setChoices({}),
    save,
  };
}
