/*
 * Shows the players' chat of the open online match while the store's isChatting is set. A message
 * is written to the server first, then the match is read again and handed to the store, which
 * brings the new message into the list. In a finished match the chat can only be read.
 */
import { ModalDialog } from '@/app/ui/ModalDialog';
import { getScrabbleMatch, writeScrabble } from '../api';
import { onlineOf } from '../match/turn';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { ChatMessages } from './ChatMessages';

export function PlayerChatDialog() {
  const scrabble = useScrabble();
  const match = useScrabbleState(onlineOf);
  const isOpen = useScrabbleState((state) => state.isChatting);
  if (!match || !isOpen) return null;

  async function send(id: number, body: string): Promise<void> {
    // Only a failure of this write reaches ChatMessages, which then keeps the text. A failed read
    // afterwards becomes null, so a message that has arrived does not look unsent.
    await writeScrabble(`${id}/messages`, { body });
    // The message has been sent, whatever becomes of this.
    const news = await getScrabbleMatch(id).catch(() => null);
    if (news) scrabble.update(news);
  }

  return (
    <ModalDialog
      open
      eyebrow="PLAYERS ONLY"
      title={`Room ${match.code} · Player chat`}
      onClose={() => scrabble.set({ isChatting: false })}
    >
      <ChatMessages
        messages={match.messages ?? []}
        empty="No player messages yet."
        match={match.id}
        field={
          match.status === 'finished'
            ? undefined
            : {
                label: 'Player message',
                placeholder: 'Message the players',
                onSend: (body) => send(match.id, body),
              }
        }
      />
    </ModalDialog>
  );
}
