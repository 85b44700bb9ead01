import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { learnerSortName } from '@/papers/learnerOrder';
import { addLearners } from '../api';
import type { Learner, Section } from '../records';
import type { SectionLearners } from './useSectionLearners';

type Props = { section: Section; learners: SectionLearners };

/** Tags learners who have no section this year. */
export function SearchLearners({ section, learners }: Props) {
  const { registry, search, busy } = learners;
  const [chosen, setChosen] = useState<number[]>([]);
  const count = chosen.length;

  const toggle = (id: number) =>
    setChosen((was) => (was.includes(id) ? was.filter((other) => other !== id) : [...was, id]));

  async function add() {
    const write = async () => (await addLearners(section.id, chosen)) ?? 'Learners added to the section.';
    if (await learners.change('add', write)) setChosen([]);
  }

  return (
    <>
      <Notice title="Duplicate-section protection is active.">
        Only learners without an active section in this school year appear here. The server checks again
        before saving.
      </Notice>
      <SearchBox
        label="Search by LRN, first name, or last name"
        value={search}
        onChange={learners.setSearch}
      />
      {registry.error ? (
        <StatePanel type="error" compact message={registry.error} onRetry={registry.reload} />
      ) : !registry.data ? (
        <StatePanel compact title="Searching learner registry" />
      ) : registry.data.candidates.length === 0 ? (
        <StatePanel
          type="empty"
          compact
          title={search.trim() ? 'No untagged learner found' : 'No learners available to tag'}
          message="Try another name or LRN. If the learner has no record yet, use Manual enrollment."
        />
      ) : (
        <ul className="section-learners__candidates">
          {registry.data.candidates.map((learner) => (
            <li key={learner.id}>
              <Checkbox
                label={<Candidate learner={learner} />}
                checked={chosen.includes(learner.id)}
                onChange={() => toggle(learner.id)}
              />
            </li>
          ))}
        </ul>
      )}
      <div className="section-learners__actions">
        <span>{count > 0 ? `${count} selected` : 'Select one or more untagged learners'}</span>
        <Button variant="primary" disabled={busy !== null || count === 0} onClick={() => void add()}>
          {busy === 'add'
            ? 'Adding…'
            : `Add ${count > 0 ? `${count} ` : ''}${count === 1 ? 'learner' : 'learners'}`}
        </Button>
      </div>
    </>
  );
}

function Candidate({ learner }: { learner: Learner }) {
  return (
    <>
      <strong>{learnerSortName(learner)}</strong>
      <small>
        {[`LRN ${learner.lrn}`, learner.sex || 'Sex not recorded', learner.birthdate]
          .filter(Boolean)
          .join(' · ')}
      </small>
    </>
  );
}
