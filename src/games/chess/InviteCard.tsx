/*
 * Searches schoolmates by name and sends one of them a challenge. Typed text is trimmed and
 * settled before it becomes the search, and the search drives the request; the caller sends the
 * challenge and answers whether that worked.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { GameRow, GameRows } from '../table/GameRow';
import { findChessPlayers, type SchoolPlayer } from './api';

type Props = {
  busy: boolean;
  /** Answers whether the invitation was sent. */
  onChallenge: (player: SchoolPlayer) => Promise<boolean>;
};

export function InviteCard({ busy, onChallenge }: Props) {
  const [text, setText] = useState('');
  const [invited, setInvited] = useState('');
  // Requests depend on this value and not on the raw text, so blanks around a name do not cause
  // another search.
  const search = useSettled(text.trim());
  // Nothing is asked below two characters. The list tests the length again, so shortening the text
  // hides rows found earlier.
  const { data } = useLoad((signal) => findChessPlayers(search, signal), [search], {
    enabled: search.length >= 2,
  });

  async function challenge(player: SchoolPlayer): Promise<void> {
    // The last success goes first; if this challenge fails, no message claims that it was sent.
    setInvited('');
    if (await onChallenge(player)) setInvited(player.name);
  }

  return (
    <Card eyebrow="CHALLENGE" title="Invite a player">
      <SearchBox label="Search your school" value={text} onChange={setText} />
      {invited && <Notice tone="success">Challenge sent to {invited}.</Notice>}
      {data && search.length >= 2 && (
        <GameRows empty="Nobody found.">
          {data.map((player) => (
            <GameRow
              key={player.id}
              title={player.name}
              actions={
                <Button size="sm" disabled={busy} onClick={() => void challenge(player)}>
                  Challenge
                </Button>
              }
            />
          ))}
        </GameRows>
      )}
    </Card>
  );
}
