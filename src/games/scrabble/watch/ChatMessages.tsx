/*
 * Shows the messages of a chat and, when a field is given, a form for writing one. The typed text
 * lives here, while the messages and the sending belong to the caller. A sent message is not added
 * to the list here: it appears once the caller passes new messages in. A failure goes to the
 * store's error and leaves the text in place for another try.
 */
import { useRef, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { TextInput } from '@/app/ui/TextInput';
import type { ScrabbleMessage } from '../../rules/scrabble/types';
import { useNewestInSight } from '../../table/useNewestInSight';
import { ScrabblePhoto } from '../info/ScrabblePhoto';
import { formatLocalDateTime } from '../info/times';
import { useScrabble } from '../ScrabbleContext';
import { failureText } from '../scrabbleStore';
import './ChatMessages.css';

type Props = {
  messages: readonly ScrabbleMessage[];
  empty: string;
  /** The match whose players write; spectators are seen as people of the school. */
  match?: number;
  /** Without it, one can only read. */
  field?: { label: string; placeholder: string; onSend: (body: string) => Promise<unknown> };
};

const longest = 500;

export function ChatMessages({ messages, empty, match, field }: Props) {
  const scrabble = useScrabble();
  const { userId } = scrabble.get();
  const [text, setText] = useState('');
  const [isSending, setIsSending] = useState(false);
  const body = text.trim();
  const list = useRef<HTMLUListElement>(null);
  // The id of the last message tells the hook when something new has come; it is undefined for an
  // empty list.
  useNewestInSight(list, messages.at(-1)?.id);

  async function send(): Promise<void> {
    // One message goes out at a time, and text of nothing but spaces is not sent.
    if (!body || isSending || !field) return;
    setIsSending(true);
    try {
      // `text` stays what it was when sending began: if "Hi" was sent and the field reads "Hi all"
      // by now, "Hi all" is kept.
      await field.onSend(body);
      // What was typed meanwhile is the next message.
      setText((now) => (now === text ? '' : now));
    } catch (failure) {
      scrabble.set({ error: failureText(failure) });
    } finally {
      // Also runs after a failure; otherwise the button would stay disabled.
      setIsSending(false);
    }
  }

  return (
    <div className="scrabble-chat">
      {messages.length === 0 && <p>{empty}</p>}
      <ul aria-live="polite" ref={list}>
        {messages.map(({ id, user_id, name, body: said, created_at }) => (
          <li key={id} data-own={Number(user_id) === Number(userId) || undefined}>
            <ScrabblePhoto id={user_id} name={name} match={match} />
            <div>
              <strong>{name}</strong> <small>{formatLocalDateTime(created_at)}</small>
              <p>{said}</p>
            </div>
          </li>
        ))}
      </ul>
      {field && (
        <form
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load a page.
            event.preventDefault();
            void send();
          }}
        >
          <TextInput
            aria-label={field.label}
            placeholder={field.placeholder}
            maxLength={longest}
            value={text}
            onChange={({ target }) => setText(target.value)}
          />
          <Button type="submit" disabled={!body || isSending}>
            Send
          </Button>
        </form>
      )}
    </div>
  );
}
