/*
 * Keeps the list of tournaments, the open one and the form in step. Two polls feed the page, one
 * for the list with the options and one for the open tournament, and the changes of both the form
 * and the detail view run through `act`. `openId` tells which tournament is shown and `editedId`
 * whether the form changes an existing one or makes a new one; the two are independent. After a
 * change the answer is put in place at once, and the list is loaded again.
 */
import { useEffect, useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { GameRow, GameRows } from '../table/GameRow';
import type { GameKind } from '../table/types';
import { usePolled } from '../table/usePolled';
import { changeTournament, getTournament, listTournaments, type TournamentForm, tournamentsOf } from './api';
import { bodyOf, fitted, formOf, tournamentDefaults } from './form';
import { asWords } from './progress';
import { TournamentDetail } from './TournamentDetail';
import { TournamentFormPanel } from './TournamentFormPanel';
import './TournamentManager.css';

type Props = { kind: GameKind; userId: number; onOpenGame: (game: number) => void };

/** The tournaments of one game: a list, the form that makes one, and the open one with its matches. */
export function TournamentManager({ kind, userId, onOpenGame }: Props) {
  const base = tournamentsOf(kind);
  const [params] = useSearchParams();
  // Number(null) is 0 and a text that isn't a number gives NaN; both become null, so only a usable
  // id such as 5 opens something.
  const namedId = Number(params.get('tournament')) || null;
  const [openId, setOpenId] = useState(namedId);
  // Holds the id of the latest render. `act` goes on after a request with the `openId` it began
  // with and compares the two to see whether the viewer has moved on.
  const newest = useRef(openId);
  newest.current = openId;
  const [form, setForm] = useState<TournamentForm>(tournamentDefaults);
  /** The tournament whose settings the form shows; null for a new one. */
  const [editedId, setEditedId] = useState<number | null>(null);
  // Held in state because the Edit settings button has to open the form from elsewhere on the
  // page.
  const [isFormOpen, setIsFormOpen] = useState(false);
  const acting = useOperation();
  // Kept apart from `acting` so that a refused save is told inside the form and other refusals in
  // the notice above. Either one running makes the whole page busy.
  const saving = useOperation();
  const busy = acting.busy !== null || saving.busy !== null;

  const lists = usePolled((signal) => listTournaments(base, signal), [base], { every: 15_000 });
  const opened = usePolled((signal) => getTournament(base, openId ?? 0, signal), [base, openId], {
    every: 8_000,
    enabled: openId !== null,
  });
  const { list = [], options } = lists.data ?? {};
  const tournament = openId === null ? null : opened.data;

  useEffect(() => {
    // Works on the form as it is when the update runs, since options can arrive after something
    // has been typed.
    if (options) setForm((typed) => fitted(typed, options));
  }, [options]);

  // An invitation that is opened from the bell while this page is there.
  useEffect(() => {
    if (namedId) setOpenId(namedId);
  }, [namedId]);

  // Runs one change and answers whether it was made. The last parameter picks the operation that
  // records the outcome: `submit` passes `saving`, the detail view leaves it at `acting`.
  async function act(path: string, body?: object, { run } = acting): Promise<boolean> {
    const isDone = await run(path, async () => {
      const changed = await changeTournament(path, body);
      // A change to the open tournament replaces its data without waiting for the poll. Another id
      // means one was just created: with 5 open and 7 made, 7 is opened, unless the viewer has
      // gone to 6 in the meantime.
      if (changed.id === openId) opened.setData(changed);
      // A late answer doesn't lead away from what was opened meanwhile.
      else if (newest.current === openId) setOpenId(changed.id);
      void lists.reload();
    });
    // Most refusals mean that somebody else was quicker.
    if (!isDone) void opened.reload();
    return isDone;
  }

  async function submit() {
    // With `editedId` 5 the settings of tournament 5 are sent; with null the form goes to the base
    // address and makes a new one.
    const path = editedId ? `${base}/${editedId}/settings` : base;
    const isDone = await act(path, bodyOf(form), saving);
    // After a refusal the form and `editedId` stay as they are, so that it can be corrected and
    // sent again.
    if (!isDone) return;
    setEditedId(null);
    // The next one begins with the same settings.
    setForm((typed) => ({ ...typed, name: '' }));
  }

  // Leaves the editing and returns to a blank form for a new tournament. The last outcome is
  // cleared as well, or its message would stay above the emptied form. Whether the form is
  // unfolded isn't touched.
  function endEditing() {
    saving.clear();
    setEditedId(null);
    setForm(options ? fitted(tournamentDefaults, options) : tournamentDefaults);
  }

  // A failed save is missing here on purpose of display: the form shows it through
  // `saving.outcome`.
  const error = (acting.outcome?.failed && acting.outcome.text) || lists.error || opened.error;
  return (
    <Card
      eyebrow="NIMBRA GAMES · COMPETITIONS"
      title="Manage tournaments"
      className="tournaments"
      actions={
        <Button size="sm" onClick={() => void lists.reload()}>
          Refresh
        </Button>
      }
    >
      <p>
        Round robin, then seeded playoffs. Choose your eligible opponents in any order and agree on a match
        time together. Times are shown in your device’s timezone.
      </p>
      {error && <Notice tone="danger">{error}</Notice>}
      {options?.permissions.can_create && (
        <details open={isFormOpen} onToggle={({ currentTarget }) => setIsFormOpen(currentTarget.open)}>
          <summary>{editedId ? 'Edit tournament settings' : 'Create tournament'}</summary>
          <TournamentFormPanel
            kind={kind}
            form={form}
            options={options}
            isEditing={editedId !== null}
            outcome={saving.outcome}
            busy={busy}
            onChange={setForm}
            onSubmit={() => void submit()}
            onCancel={endEditing}
          />
        </details>
      )}
      <GameRows empty={lists.data ? 'No tournaments yet.' : undefined}>
        {list.map(({ id, name, scope_type, phase }) => (
          <GameRow
            key={id}
            title={name}
            detail={`${asWords(scope_type)} · ${asWords(id === tournament?.id ? tournament.phase : phase)}`}
            isCurrent={id === openId}
            onOpen={() => {
              // A new tournament that is being written stays as it is.
              if (editedId) endEditing();
              setOpenId(id);
            }}
          />
        ))}
      </GameRows>
      {tournament && options && (
        <TournamentDetail
          key={tournament.id}
          base={base}
          tournament={tournament}
          options={options}
          userId={userId}
          busy={busy}
          onAct={(path, body) => act(`${base}/${tournament.id}/${path}`, body)}
          onEdit={() => {
            // Why another one was refused doesn't concern it.
            saving.clear();
            // Replaces whatever was in the form, also a new tournament not yet sent; ending the
            // edit gives the defaults, not that text.
            setForm(formOf(tournament));
            setEditedId(tournament.id);
            setIsFormOpen(true);
          }}
          onOpenGame={onOpenGame}
        />
      )}
    </Card>
  );
}
