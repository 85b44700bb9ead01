/*
 * Lets the user search the roster for a learner, choose one with a scope, and nominate them
 * through the caller. The search text and the chosen learner move together: choosing fills the box
 * with the learner's label and closes the list, while typing drops the choice and opens the list
 * again. The button therefore acts on a chosen learner, not on text that merely looks like one.
 */
import { UserPlus } from 'lucide-react';
import { useRef, useState } from 'react';
import { directoryPersonName } from '@/app/personNames';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { MoreToFind } from '@/app/ui/MoreToFind';
import { SearchBox } from '@/app/ui/SearchBox';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { BeadleRoster, BeadleScope } from './api';
import { beadleCandidateLabel, candidatesIn, mostShown } from './candidates';

type Props = {
  roster: BeadleRoster;
  busy: boolean;
  /**
   * Resolves to true once the nomination is accepted; false keeps the form as it was filled in.
   */
  onNominate: (studentId: number, scope: BeadleScope) => Promise<boolean>;
};

const scopes = [
  { value: 'subsection', label: 'Selected subsection only' },
  { value: 'section', label: 'Whole section (all subsections)' },
] as const;

export function NominationForm({ roster, busy, onNominate }: Props) {
  const searchBox = useRef<HTMLInputElement>(null);
  const [search, setSearch] = useState('');
  // The id of the chosen learner; 0 stands for none, and the checks below rely on its being falsy.
  const [candidate, setCandidate] = useState(0);
  const [scope, setScope] = useState<BeadleScope>('subsection');
  // Null means that there is nothing to look for, as the box is blank or a learner is chosen; an
  // empty array means that the search matched nobody. Only the latter shows the "No matching"
  // line.
  const found = search.trim() && !candidate ? candidatesIn(roster, search) : null;

  async function nominate() {
    if (!(await onNominate(candidate, scope))) return;
    // The scope is left as it is, so several learners can be nominated in a row with the same one.
    setCandidate(0);
    setSearch('');
  }

  return (
    <Card eyebrow="Nominate learner" title="Add beadle">
      <div className="beadle-nomination">
        <SearchBox
          ref={searchBox}
          label="Search enrolled learner"
          placeholder="Name or LRN"
          value={search}
          onChange={(text) => {
            setSearch(text);
            // Without this, an edited name would still nominate the learner chosen before.
            setCandidate(0);
          }}
        />
        {found?.length === 0 && <p>No matching eligible learner.</p>}
        {found && found.length > 0 && (
          <ul>
            {found.map((learner) => (
              <li key={learner.id}>
                <button
                  type="button"
                  onClick={({ detail }) => {
                    setCandidate(learner.id);
                    setSearch(beadleCandidateLabel(learner));
                    // By key one goes on from here. After a tap, a phone's keyboard would cover what follows.
                    if (detail === 0) searchBox.current?.focus();
                  }}
                >
                  <PersonIdentityCell
                    learnerId={learner.id}
                    ready={learner.profile_photo_ready}
                    name={directoryPersonName(learner)}
                    meta={learner.lrn ?? ''}
                  />
                </button>
              </li>
            ))}
          </ul>
        )}
        <MoreToFind listed={found?.length ?? 0} most={mostShown} />
        <ChoiceField
          label="Attendance scope"
          hint="Use whole section when the learner serves all subject subsections of the advisory class."
          choices={scopes}
          value={scope}
          onChange={setScope}
        />
        <Button
          variant="primary"
          icon={UserPlus}
          disabled={busy || !candidate || roster.active.length >= roster.maximum}
          onClick={nominate}
        >
          Nominate beadle
        </Button>
      </div>
    </Card>
  );
}
