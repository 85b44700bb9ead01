import { type ReactNode, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { momentText } from '@/app/dates/clock';
import { createTextKeeper, holdText, type UnfinishedText } from '@/app/saving/unfinishedTexts';
import { Button } from './Button';
import { Notice } from './Notice';

type Options<Text> = {
  /**
   * Names the form and the record that it is about, such as `medicine 12`: nobody finds the text at another one. Null for
   * what must not stay.
   */
  keepAs: string | null;
  /** What is typed, with all that the form needs to go on with it; null while nothing would be lost. */
  text: Text | null;
  goOn: (text: Text) => void;
};

/**
 * For a write that the device keeps until it is sent: it would be done twice if its text stayed as well. The text comes
 * back when the write is refused.
 */
export type HandOver = <Sent>(sending: Promise<Sent>) => Promise<Sent>;

export type UnfinishedForm = Pick<ReturnType<typeof useUnfinishedText>, 'offer' | 'end' | 'unsaved'>;

/**
 * What is typed into a form stands on the device from the key press on, until it is saved or given up. After a crash, or
 * when its user was signed out, the form offers to go on with it.
 */
export function useUnfinishedText<Text extends object>({ keepAs, text, goOn }: Options<Text>) {
  const [keeper] = useState(() => createTextKeeper(keepAs));
  const [found, setFound] = useState<UnfinishedText | null>(null);
  const latest = useRef<Text | null>(null);

  const search = useCallback(() => {
    keeper.find().then(setFound, () => undefined);
  }, [keeper]);
  useEffect(search, [search]);

  useLayoutEffect(() => {
    latest.current = text;
    keeper.keep(text);
  });
  useLayoutEffect(
    () => () => {
      latest.current = null;
    },
    [],
  );

  const { end } = keeper;
  useEffect(() => holdText(keeper), [keeper]);
  const handOver: HandOver = useCallback(
    async (sending) => {
      keeper.end();
      try {
        const sent = await sending;
        keeper.end();
        return sent;
      } catch (failure) {
        if (latest.current) keeper.keepAgain(latest.current);
        throw failure;
      }
    },
    [keeper],
  );

  let offer: ReactNode = null;
  if (found) {
    const take = async () => {
      const typed = await keeper.take(found).catch(() => null);
      setFound(null);
      if (typed) goOn(typed as Text);
      search();
    };
    const discard = () => void keeper.discard(found).then(search);
    offer = (
      <div className="form-grid__wide" data-print="hide">
        <Notice title={`You have unfinished text here from ${momentText(found.typed_at)}.`}>
          <Button size="sm" onClick={() => void take()}>
            Go on with it
          </Button>{' '}
          <Button size="sm" variant="quiet" onClick={discard}>
            Discard it
          </Button>
        </Notice>
      </div>
    );
  }
  return {
    /** Belongs above the fields. */
    offer,
    /** To call when the text was saved or given up. */
    end,
    handOver,
    /** For the dialog around the form: its fields don't show that somebody has typed what was gone on with. */
    unsaved: text !== null || undefined,
    /** The form's own, for the `form` and the `about` of its write. */
    name: keeper.name,
  };
}
