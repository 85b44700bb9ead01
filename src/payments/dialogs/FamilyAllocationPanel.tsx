/*
 * Turns one received amount into receipt lines for several children. The choice of contribution,
 * total, rule and learners lives in the store, and each render narrows it down: contribution to
 * notices, notices to eligible learners, those to the selected ones. The learner step reports
 * picks back to the panel, and the preview shows the split without storing it. Only the button
 * writes lines into the receipt form, marked with a key of the choice they were made from, so the
 * panel can tell when they no longer match.
 */
import { type MouseEvent, useLayoutEffect, useRef, useState } from 'react';
import { finderOf } from '@/app/textSearch';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { MoreToFind } from '@/app/ui/MoreToFind';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { TextField } from '@/app/ui/TextField';
import { useRest } from '@/app/ui/useRest';
import { centavosOf, moneyText, pesoText, sumOf } from '../money';
import { change, useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import type { PaymentLearner, PaymentNotice } from '../records';
import {
  type AllocationChoice,
  allocateReceiptAmount,
  choiceKey,
  eligibleLearners,
  noAllocation,
  outstandingTotal,
  suggestedLines,
  withHousehold,
} from '../rules/breakdown';
import { householdOf, oneOfEach, payingLearners } from '../rules/households';
import { itemTitle } from '../rules/labels';
import { contributionPackages, isCollectable } from '../rules/notices';
import { AmountLines } from './AmountLines';
import './FamilyAllocationPanel.css';

/**
 * Staff may gather learners of several families on one receipt, while a family works within one
 * household. For a family, the notices also decide which packages are offered: one is enough if at
 * least one of its items is among them.
 */
type Props = { notices: readonly PaymentNotice[]; isStaff: boolean };

/**
 * The chosen value goes to the allocation as its rule and also looks up the hint below, so a new
 * rule needs an entry in both places.
 */
const rules = [
  { value: 'equal', label: 'Balanced split across selected balances' },
  { value: 'complete', label: 'Pay balances fully in listed order' },
] as const;
/**
 * With two balances of 300 and a receipt of 400, the balanced split gives 200 and 200, while
 * paying in listed order gives 300 and 100.
 */
const ruleHints = {
  equal: 'Shares a partial receipt as evenly as possible without exceeding any balance.',
  complete: 'Completes the first item or learner before applying the remainder to the next.',
};

/** Turns one amount for several children into lines; a family's charge appears once. */
export function FamilyAllocationPanel({ notices, isStaff }: Props) {
  const store = usePaymentsStore();
  const choice = usePayments((state) => state.allocation);
  const linesFor = usePayments((state) => state.receiptForm.linesFor);
  const workspace = useLoadedWorkspace();
  const [search, setSearch] = useState('');
  // Merges into the store's current allocation and not into the rendered one, so two changes made
  // before the next render don't undo each other. The problem is cleared because it was about the
  // choice as it stood before.
  const set = (changes: Partial<AllocationChoice>) =>
    change(store, { allocation: { ...store.get().allocation, ...changes }, problem: '' });

  // A package of which one part is collected by others can't be received as a whole.
  const packages = contributionPackages(workspace.categories).filter((found) =>
    workspace.is_family ? found.items.some((item) => notices.includes(item)) : isCollectable(found),
  );
  // The stored value is either a package key behind “package:” or a bare notice id, and the prefix
  // keeps the two from being confused. A package brings in all of its items, even those that
  // aren't among the notices passed in. An empty or outdated value ends as an empty list.
  const chosen =
    packages.find(({ key }) => choice.contribution === `package:${key}`)?.items ??
    notices.filter(({ id }) => String(id) === choice.contribution);
  const eligible = eligibleLearners(chosen, payingLearners(workspace));
  // Ids that aren't eligible drop out here, though they stay in the stored choice. The order is
  // that of the eligible list and not that of ticking.
  const selected = eligible.filter(({ id }) => choice.learnerIds.includes(id));

  // Withdrawn meanwhile, it would leave neither its learners nor the lines to correct.
  const isGone = choice.contribution !== '' && chosen.length === 0;
  // A layout effect runs before the browser paints, so the outdated choice doesn't flash up first.
  // Total and rule are carried over, and the amount needn't be typed again.
  useLayoutEffect(() => {
    if (!isGone) return;
    const { total, rule } = store.get().allocation;
    change(store, { allocation: { ...noAllocation, total, rule } });
  }, [isGone, store]);

  function use() {
    // The result holds either a problem or lines with a total. A problem is only reported, and
    // lines entered earlier stay untouched.
    const found = suggestedLines(chosen, selected, choice);
    if ('problem' in found) return change(store, { problem: found.problem });
    // The total that was really used goes back into the choice before the key is made. A key made
    // from the old choice would stop matching whenever that total differs from the typed text, and
    // the panel wouldn't say that the amounts are entered.
    const allocation = { ...choice, total: found.total };
    // Choice, lines and key are written in one change, so no render sees new lines beside the key
    // of an older choice. The spread keeps the other fields of the receipt form.
    change(store, {
      allocation,
      receiptForm: { ...store.get().receiptForm, lines: found.lines, linesFor: choiceKey(allocation) },
      problem: '',
    });
  }

  return (
    <section className="family-allocation">
      <div>
        <p className="eyebrow">Family allocation · 3 steps</p>
        <h3>One amount, itemized for every child</h3>
        <p>
          Choose a package or one contribution, find the child who brought the money, and review suggested
          sibling amounts. Shared family charges appear once; each learner charge remains on that child’s own
          balance.
        </p>
      </div>
      <div className="form-grid">
        <ChoiceField
          label="1 · Contribution or package"
          blank="Choose contribution or package"
          choices={[
            ...packages.map(({ key, title, items }) => ({
              value: `package:${key}`,
              label: `Package · ${title} · ${moneyText(sumOf(items, ({ amount }) => amount))} nominal`,
            })),
            ...notices.map((notice) => ({
              value: String(notice.id),
              label: `${notice.package_title ? `${notice.package_title} › ` : ''}${itemTitle(notice)} · ${pesoText(notice.amount)} / ${notice.is_per_parent ? 'family' : 'student'}`,
            })),
          ]}
          value={choice.contribution}
          onChange={(contribution) => {
            // Another contribution may ask other learners, so the picks and the carrier are
            // dropped with it. Total and rule survive because set merges.
            set({ contribution, learnerIds: [], carrierId: null });
            setSearch('');
          }}
        />
        <TextField
          label="2 · Total amount received"
          type="number"
          inputMode="decimal"
          min={0.01}
          step={0.01}
          placeholder="e.g. 1,000.00"
          value={choice.total}
          onChange={(total) => set({ total })}
        />
        <ChoiceField
          label="Distribution rule"
          hint={ruleHints[choice.rule]}
          choices={rules}
          value={choice.rule}
          onChange={(rule) => set({ rule })}
        />
      </div>
      {chosen.length > 0 && (
        <>
          <LearnerStep
            eligible={eligible}
            selected={selected}
            carrier={eligible.find(({ id }) => id === choice.carrierId)}
            isStaff={isStaff}
            search={search}
            onSearch={setSearch}
            onChoose={(learner) => {
              // It gets all eligible learners, because the siblings have to be found among them.
              // Clearing the search afterwards closes the results again when there are more than
              // 12 eligible learners.
              set(withHousehold(choice, learner, eligible, isStaff));
              setSearch('');
            }}
            onToggle={(id) => set({ learnerIds: toggled(choice.learnerIds, id) })}
            notices={chosen}
          />
          {selected.length > 0 && <Preview choice={choice} notices={chosen} learners={selected} />}
          <div>
            <Button variant="primary" disabled={selected.length === 0} onClick={use}>
              Use suggested breakdown
            </Button>{' '}
            {linesFor === choiceKey(choice) && <span role="status">These amounts are entered.</span>}
          </div>
        </>
      )}
    </section>
  );
}

/**
 * Builds a new array either way, so the list held in the store is never altered in place. An id
 * ticked again goes to the end.
 */
const toggled = (ids: readonly number[], id: number) =>
  ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];

/**
 * Everything shown here is passed in by the panel, and each pick goes back through a callback. The
 * step itself only remembers the search box, for moving the focus.
 */
type StepProps = {
  eligible: readonly PaymentLearner[];
  selected: readonly PaymentLearner[];
  /**
   * Undefined until a child is chosen, and again if that child is no longer eligible. The
   * checkboxes and sums stay hidden in both cases.
   */
  carrier?: PaymentLearner;
  isStaff: boolean;
  search: string;
  onSearch: (text: string) => void;
  onChoose: (learner: PaymentLearner) => void;
  onToggle: (learner: number) => void;
  /**
   * The notices of the chosen contribution, not all that the panel was given, so the sums cover
   * only what is being paid.
   */
  notices: readonly PaymentNotice[];
};

/**
 * The cut and the hint that there is more to find must share this number, or the hint would appear
 * at the wrong length.
 */
const mostFound = 30;

function LearnerStep(props: StepProps) {
  const { eligible, selected, carrier, isStaff, search, notices } = props;
  const searchBox = useRef<HTMLInputElement>(null);
  const matches = finderOf(search);
  // Siblings are sought among the eligible learners only, so one whom this contribution doesn't
  // ask isn't counted. The learner is included, and an only child gives 1.
  const householdWith = (learner: PaymentLearner) =>
    eligible.filter((other) => householdOf(other) === householdOf(learner));
  // A family has all of its children below to tick, and doesn't read them here as well.
  const ticked = carrier && !isStaff ? householdWith(carrier) : selected;
  // On a phone a box to tick may come to lie under the press.
  useRest(!isStaff && carrier?.id);
  // Up to 12 learners are listed at once; above that, two characters are needed. Spaces around
  // them don't count: with 13 learners, “a ” is trimmed to one character and lists nothing.
  const isListed = search.trim().length >= 2 || eligible.length <= 12;
  // The cut comes last, so the limit counts matches and not learners looked through. For a family,
  // children already shown as checkboxes are left out until something is typed, while staff go on
  // seeing those they have added.
  const found = eligible
    .filter((learner) => isStaff || search.trim() || !ticked.includes(learner))
    .filter(({ name, lrn }) => matches(name, lrn))
    .slice(0, mostFound);
  // Charges are divided by who pays: these are shown beside each child's name, and the shared ones
  // stand in one line below the names.
  const perLearner = notices.filter(({ is_per_parent }) => !is_per_parent);
  // Counts only the ticked learners, and shared charges once per household. Two siblings owing 200
  // each and a shared 100 come to 500, not 600.
  const shared = outstandingTotal(
    notices.filter(({ is_per_parent }) => is_per_parent),
    selected,
  );

  // The detail of a click is its press count: Enter or Space on a button gives 0, a mouse or
  // finger at least 1. That is how the keyboard is recognized here.
  function choose(learner: PaymentLearner, { detail }: MouseEvent) {
    props.onChoose(learner);
    // By key, the next name is typed at once. After a tap, a phone's keyboard would cover what follows.
    if (detail === 0) searchBox.current?.focus();
  }

  /** Who is taken out is gone from the list, with the focus. */
  function leaveByKey({ currentTarget }: MouseEvent) {
    // Only staff need this: their checkboxes are the selected learners, so unticking removes the
    // box that has the focus. A family's boxes stay where they are. The browser's focus-visible
    // state tells the keyboard from a pointer press.
    if (currentTarget.matches(':focus-visible')) searchBox.current?.focus();
  }

  return (
    <fieldset className="family-allocation">
      <legend>
        <strong>
          3 · {isStaff ? 'Add every learner covered by this one receipt' : 'Child who brought the money'}
        </strong>
      </legend>
      <SearchBox
        ref={searchBox}
        label="Search name or LRN"
        placeholder={
          isStaff
            ? 'Search name or LRN, select a learner, then search again to add another'
            : 'Search name or LRN, then choose family'
        }
        value={search}
        onChange={props.onSearch}
      />
      {isListed ? (
        <>
          <div className="family-allocation__found">
            {found.map((learner) => (
              <Button key={learner.id} size="sm" onClick={(press) => choose(learner, press)}>
                {learner.name}{' '}
                <small>
                  {learner.lrn} ·{' '}
                  {selected.includes(learner)
                    ? 'Already added'
                    : `${householdWith(learner).length} linked child(ren)`}
                </small>
              </Button>
            ))}
          </div>
          <MoreToFind listed={found.length} most={mostFound} />
        </>
      ) : (
        !carrier && (
          <p>Enter at least two characters to find the learner. Only authorized learners are shown.</p>
        )
      )}
      {carrier && (
        <>
          <h4>{isStaff ? 'One receipt · selected learners' : `${carrier.name} · linked household`}</h4>
          <p>
            {isStaff
              ? `${selected.length} learner(s) across ${oneOfEach(selected).length} verified family unit(s). Add all names printed on this receipt.`
              : `Selected ${selected.length} of ${ticked.length} linked children.`}{' '}
            Family charges are counted once per verified household; learner charges remain itemized per
            student.
          </p>
          {ticked.map((learner) => (
            <Checkbox
              key={learner.id}
              value={selected.includes(learner)}
              onClick={isStaff ? leaveByKey : undefined}
              onChange={() => props.onToggle(learner.id)}
              label={
                <>
                  {learner.name}{' '}
                  <small>
                    {learner.lrn} · {moneyText(outstandingTotal(perLearner, [learner]))} learner charges
                  </small>
                </>
              }
            />
          ))}
          <p>
            Shared family charges · once {moneyText(shared)} ·{' '}
            <strong>Suggested total outstanding {moneyText(outstandingTotal(notices, selected))}</strong>
          </p>
        </>
      )}
    </fieldset>
  );
}

/**
 * The learners are the selected ones, so the preview follows each tick.
 */
type PreviewProps = {
  choice: AllocationChoice;
  notices: readonly PaymentNotice[];
  learners: readonly PaymentLearner[];
};

/**
 * Calculates the split afresh on each render and stores nothing. It uses the same notices,
 * learners and rule that the button passes on, so the split can be judged before it is entered.
 */
function Preview({ choice, notices, learners }: PreviewProps) {
  // An empty or zero total counts as the full outstanding sum, so there is something to see before
  // an amount is typed.
  const total = centavosOf(choice.total) || outstandingTotal(notices, learners);
  // Rows that get nothing are left out of the list. With 800 outstanding and 1,000 received, the
  // remaining 200 comes back as unallocated and is shown as a warning.
  const { rows, unallocated } = allocateReceiptAmount(notices, learners, total, choice.rule);
  return (
    <section aria-label="Allocation preview">
      <h4>Allocation preview</h4>
      <AmountLines
        lines={rows
          .filter(({ amount }) => amount > 0)
          .map(({ notice, learner, amount }) => ({
            what: learner.name,
            about: `${itemTitle(notice)} · ${notice.is_per_parent ? 'family' : 'learner'}`,
            amount: moneyText(amount),
          }))}
      />
      {unallocated > 0 && (
        <Notice tone="warning">
          {moneyText(unallocated)} is above the selected household and learner balances.
        </Notice>
      )}
    </section>
  );
}
