/*
 * Shows a queue of word reviews from the store, one dialog at a time, with the meaning, tile
 * values and sound of each word. useNewPlays is mounted here, and closing a dialog takes the first
 * entry off the queue, which brings up the next. An achievement takes the place of the dialog
 * while it is set. Each word looks up its own definition, so a slow one does not hold back the
 * others.
 */
import { Volume2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { now } from '@/app/dates/clock';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { scrabbleTileValues } from '../../rules/scrabble/tiles';
import { useMoment } from '../../table/useMoment';
import type { ScrabbleDefinition } from '../api';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import type { WordReviewEntry } from '../state';
import { knownDefinition, lookupWordDefinition } from '../words/definitions';
import { useNewPlays } from './useNewPlays';
import './WordReviews.css';

/**
 * In milliseconds, counted from the moment a review came up. It changes the note in the footer,
 * not whether the dialog can be closed.
 */
const freshTime = 10_000;

/** The words of each play with their meanings, one play after the other. */
export function WordReviews() {
  useNewPlays();
  const scrabble = useScrabble();
  // The first entry is the one on screen; with an empty queue shown is undefined and nothing is
  // drawn.
  const [shown, ...others] = useScrabbleState((state) => state.reviews);
  const achievement = useScrabbleState((state) => state.achievement);
  const moment = useMoment(shown !== undefined, 1_000);

  // Comes before the reviews, which stay in the queue and appear once the achievement has been
  // cleared.
  if (achievement) {
    return (
      <div className="word-pop" role="status">
        <strong>{achievement.tier}+ points!</strong>
        <span>{achievement.name} · Word achievement unlocked</span>
      </div>
    );
  }
  if (!shown) return null;
  const { source, name, words, points, bonus, total, openedAt } = shown;
  // Opened at 5,000, a review is fresh at 14,999 and no longer at 15,000. An entry without
  // openedAt never counts as fresh.
  const isFresh = openedAt !== undefined && moment.getTime() - openedAt < freshTime;

  // The next play's time starts now, when it comes into view, and not when it joined the queue;
  // otherwise a review that waited behind a long read would have lost its fresh time. Entries from
  // a word study go on without a time of opening. After the last entry the queue becomes empty,
  // which also lets a waiting bot or result go on.
  function close(): void {
    const [next, ...later] = others;
    const opened = next?.source === 'turn' ? { ...next, openedAt: now().getTime() } : next;
    scrabble.set({ reviews: opened ? [opened, ...later] : [] });
  }

  return (
    <ModalDialog
      open
      size="lg"
      eyebrow={source === 'turn' ? 'Last play' : 'Word study'}
      title={source === 'turn' ? `${name} played` : 'Words on the board'}
      onClose={close}
      footer={
        <>
          <span className="word-review__note">
            {isFresh ? 'Word review · you can close and continue reading later.' : 'Take your time reading.'}
          </span>
          <Button variant="primary" onClick={close}>
            Close
          </Button>
        </>
      }
    >
      {words.map((word, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a play may form the same word twice
        <WordStudy key={`${place} ${word.word}`} item={word} isFirst={place === 0} />
      ))}
      {bonus > 0 && <p>★ Seven tiles played · +50 bonus points</p>}
      {points !== undefined && (
        <p>
          Move score <strong>+{points}</strong>
          {total !== undefined && (
            <>
              {' '}
              · {name}'s total <strong>{total}</strong>
            </>
          )}
        </p>
      )}
    </ModalDialog>
  );
}

type StudyProps = { item: WordReviewEntry['words'][number]; isFirst: boolean };

/**
 * One word with its letters, their tile values and its meaning. Points are left out when null or
 * undefined, but a score of 0 is shown.
 */
function WordStudy({ item: { word, points }, isFirst }: StudyProps) {
  const [looked, setLooked] = useState<ScrabbleDefinition | null>(null);
  // The answer may arrive after the dialog was closed or the word changed; isGone keeps it from
  // being put into state then.
  useEffect(() => {
    let isGone = false;
    void lookupWordDefinition(word).then((definition) => {
      if (!isGone) setLooked(definition);
    });
    return () => {
      isGone = true;
    };
  }, [word]);
  // A definition that is already known is shown at once, without the line about looking it up, and
  // gives way to the looked-up one when that arrives.
  const definition = looked ?? knownDefinition(word);
  return (
    <section className="word-study">
      <p className="eyebrow">
        {isFirst ? 'Primary word' : 'Also formed'}
        {points != null && ` · +${points} points`}
      </p>
      <h3 aria-label={word}>
        {[...word.toUpperCase()].map((letter, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a letter is known by its place
          <span key={place}>
            {letter}
            <sub>{scrabbleTileValues[letter] ?? 0}</sub>
          </span>
        ))}
      </h3>
      {definition ? (
        <Meaning word={word} definition={definition} />
      ) : (
        <p>Looking up pronunciation and meaning…</p>
      )}
    </section>
  );
}

/** Links and sounds come from a dictionary outside: only what a browser may open as a page or a file. */
const webAddress = (address: string | null | undefined): string | null =>
  address && /^https?:\/\//i.test(address) ? address : null;

/**
 * A recording is preferred to the browser's own voice. If it fails to play, the failure is
 * swallowed and nothing is spoken in its place; a browser with neither recording nor speech stays
 * silent.
 */
function speak(word: string, audio: string | null): void {
  if (audio) void new Audio(audio).play().catch(() => undefined);
  else if ('speechSynthesis' in window) {
    const spoken = new SpeechSynthesisUtterance(word);
    // Set explicitly, so that the voice does not follow the language of the page or the device.
    spoken.lang = 'en-US';
    window.speechSynthesis.speak(spoken);
  }
}

/**
 * Anything but a found definition ends in a single line of text, with a general sentence if it
 * brings no message. The hooks stand above that return because React needs them called in the same
 * order on each render.
 */
function Meaning({ word, definition }: { word: string; definition: ScrabbleDefinition }) {
  // During a match, opening a page would count as leaving the game.
  const isPlaying = useScrabbleState(({ game }) => game?.status === 'active');
  if (definition.status !== 'found') {
    return <p>{definition.message ?? 'A definition is unavailable right now.'}</p>;
  }
  const { meanings = [], part_of_speech, definitions = [], pronunciation, pronunciation_note } = definition;
  // Without grouped meanings, the flat list becomes one group, so the markup below handles a
  // single shape. A noun with two definitions and no meanings gives one group of type noun with
  // two texts.
  const groups = meanings.length > 0 ? meanings : [{ type: part_of_speech ?? 'Meaning', definitions }];
  // Null both during an active game and for an address that is not http or https; the link is then
  // left out.
  const reference = isPlaying ? null : webAddress(definition.reference_url);
  return (
    <>
      <details>
        <summary>Accepted Scrabble word</summary>
        <p>
          This spelling is in the Nimbra game lexicon. The word class and meanings below explain its use;
          definitions do not determine move validity.
        </p>
      </details>
      <p>
        Pronunciation: {pronunciation ?? pronunciation_note ?? 'Listen to pronunciation'}{' '}
        <Button
          size="sm"
          icon={Volume2}
          aria-label={`Hear ${word}`}
          onClick={() => speak(word, webAddress(definition.audio_url))}
        >
          Listen
        </Button>
      </p>
      {groups.map(({ type, definitions: texts }) => (
        <div key={type}>
          <small>Word class</small> <strong>{type}</strong>
          <ol>
            {texts.map((text) => (
              <li key={text}>
                <q>{text}</q>
              </li>
            ))}
          </ol>
        </div>
      ))}
      <small>
        Source: {definition.provider ?? 'Offline word study'}
        {definition.license && ` · ${definition.license}`}
      </small>
      {definition.generated && (
        <small>AI-generated explanation. Game validity comes from the Nimbra game lexicon.</small>
      )}
      {reference && (
        <a href={reference} target="_blank" rel="noreferrer">
          Open dictionary entry
        </a>
      )}
    </>
  );
}
