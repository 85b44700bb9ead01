/*
 * Records who completed a session, either for one participant from the row or for all ticked ones
 * at once. Both ways run through record, which sends by way of the write of planning. Search text
 * and ticks live here, but completion is read from the session that is passed in, so the rows
 * change only when a newer session arrives.
 */
import { ListChecks } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { IconButton } from '@/app/ui/IconButton';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { useRest } from '@/app/ui/useRest';
import { saveLacCompletion } from '../../api';
import type { LacRegister, LacSession } from '../../records';
import type { LacCertificates } from '../useLacCertificates';
import './teacherRows.css';

/**
 * The session should be the copy held by the current register, as LacPlanningDialogs looks it up.
 * An older copy would show outdated completion and offer the wrong button.
 */
type Props = { session: LacSession; register: LacRegister; planning: LacCertificates['planning'] };

/** Who was there to the end. Each press is saved at once. */
export function LacCompletionDialog({ session, register, planning }: Props) {
  // The busy state is shared with planning: while something is being written, the buttons that
  // save are disabled and the dialog cannot be dismissed, so writes do not overlap from here.
  const { busy, failure, write, close } = planning;
  const [search, setSearch] = useState('');
  // Ticks are kept by teacher id and survive a change of the search. Someone ticked and then
  // filtered out of view still counts and is still saved by the group buttons. The button for
  // visible participants replaces the ticks instead of adding to them: with 3 and 5 ticked and
  // only 8 listed, just 8 remains.
  const [ticked, select] = useState<number[]>([]);
  const text = search.trim().toLowerCase();
  const { session_roster: roster = [] } = register;
  // Only the name is searched, without regard to case. A search of blanks alone lists the whole
  // roster.
  const listed = roster.filter(({ name }) => name.toLowerCase().includes(text));
  // A colleague may have taken somebody off the event since.
  const selected = ticked.filter((teacher) => roster.some(({ id }) => id === teacher));

  // The second press on what has marked a teacher could take that back.
  useRest(session.completed_teacher_ids.join());

  // Saves one state for all given teachers. The ticks are cleared only after a successful write,
  // so a failed group can be sent again without ticking it anew. A successful press in a single
  // row clears them too.
  async function record(teacher_ids: number[], completed: boolean) {
    // With nobody to record, no request is made.
    if (teacher_ids.length === 0) return;
    // The request is wrapped in a function, so that write starts it and can deal with its failure.
    const send = () => saveLacCompletion(session.id, { teacher_ids, completed });
    if (await write(send, 'Session completion could not be saved.')) select([]);
  }

  return (
    <ModalDialog
      open
      size="lg"
      eyebrow={session.topic}
      title="Session completion"
      dismissible={!busy}
      onClose={close}
      footer={<Button onClick={close}>Close</Button>}
    >
      <div className="teacher-rows">
        <div className="teacher-rows__tools">
          <SearchBox
            label="Search session participants"
            placeholder="Search participants"
            value={search}
            onChange={setSearch}
          />
          <IconButton
            icon={ListChecks}
            label="Select visible participants"
            onClick={() => select(listed.map(({ id }) => id))}
          />
          <span>{selected.length} selected</span>
          <Button disabled={busy || selected.length === 0} onClick={() => record(selected, true)}>
            Mark selected complete
          </Button>
          <Button disabled={busy || selected.length === 0} onClick={() => record(selected, false)}>
            Remove completion from selected
          </Button>
        </div>
        {failure && <Notice tone="danger">{failure}</Notice>}
        <ul>
          {listed.map(({ id, name, profile_completion }) => {
            // The row's button sends the opposite of this. For a teacher whose id is in the
            // completed list it sends completed: false, otherwise true.
            const isDone = session.completed_teacher_ids.includes(id);
            // The visible text is short, while the aria-label adds the name, so that the buttons
            // of different rows can be told apart.
            const label = isDone ? 'Remove completion' : 'Mark complete';
            return (
              <li key={id}>
                <Checkbox
                  aria-label={`Select ${name}`}
                  label={
                    <>
                      <strong>{name}</strong>
                      <br />
                      <small>
                        {profile_completion?.percentage ?? 0}% profile · {isDone ? 'Completed' : 'Pending'}
                      </small>
                    </>
                  }
                  value={selected.includes(id)}
                  onChange={(isSelected) =>
                    select(isSelected ? [...selected, id] : selected.filter((one) => one !== id))
                  }
                />
                <Button
                  size="sm"
                  disabled={busy}
                  aria-label={isDone ? `Remove completion for ${name}` : `Mark complete ${name}`}
                  onClick={() => record([id], !isDone)}
                >
                  {label}
                </Button>
              </li>
            );
          })}
        </ul>
      </div>
    </ModalDialog>
  );
}
