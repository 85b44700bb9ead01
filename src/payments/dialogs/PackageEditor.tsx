/*
 * Edits a contribution package made of single items and of subgroups with items of their own. It
 * holds no state: every change builds a new draft and hands it to onChange, and the next render
 * shows whatever draft comes back. Items and subgroups are addressed by their position in the
 * list. ItemRows draws both the top-level items and those in a subgroup, and the caller tells it
 * how many must stay.
 */
import { Plus, Trash2 } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { IconButton } from '@/app/ui/IconButton';
import { TextField } from '@/app/ui/TextField';
import { moneyText, sumOf } from '../money';
import {
  emptyItem,
  type ItemDraft,
  itemCount,
  mostItems,
  nominalTotal,
  type PackageDraft,
  type SubgroupDraft,
} from '../rules/noticeForm';
import { AmountField } from './NoticeFields';
import './PackageEditor.css';

type Props = { draft: PackageDraft; onChange: (draft: PackageDraft) => void };

/**
 * Picks the entry by position, not by identity, because the same emptyItem object can stand in
 * several places at once. Replacing at 1 in a, b, c with x gives a, x, c in a new list; the old
 * one is untouched. The comma after the type parameter keeps it from being read as a tag.
 */
const replaced = <Entry,>(list: readonly Entry[], at: number, entry: Entry) =>
  list.map((other, index) => (index === at ? entry : other));
/**
 * Later entries move up one place: removing at 0 from a, b, c leaves b, c, and b now answers to
 * position 0.
 */
const without = <Entry,>(list: readonly Entry[], at: number) => list.filter((_, index) => index !== at);

/**
 * The draft stores the charge basis as a boolean, but a choice field works with strings. ItemRows
 * translates in both directions, so these two values must match the ones it compares with.
 */
const bases = [
  { value: 'family', label: 'Per family' },
  { value: 'learner', label: 'Per learner' },
] as const;

/** The contributions of a package, each with its own balance and receipts. */
export function PackageEditor({ draft, onChange }: Props) {
  const { items, subgroups } = draft;
  // All limits rest on this count. At two or fewer, least equals the number of top-level items,
  // which locks every remove button among them; from three on it is 0 and any of them may go. At
  // the upper end, a new subgroup brings two items at once, so with a single place left an item
  // can still be added but a subgroup cannot.
  const count = itemCount(draft);
  // A change to an item in a subgroup passes through here: ItemRows returns the new item list,
  // which goes into a copy of the subgroup and then into a copy of the draft.
  const setSubgroup = (at: number, subgroup: SubgroupDraft) =>
    onChange({ ...draft, subgroups: replaced(subgroups, at, subgroup) });
  return (
    <section className="package-editor" aria-label="Contribution package items">
      <div>
        <h3>Contribution breakdown</h3>
        <p>
          Each line keeps its own balance, payer basis, collection status, and receipt allocation.{' '}
          <strong>Nominal total {moneyText(nominalTotal(draft))}</strong>
        </p>
      </div>
      <ItemRows
        items={items}
        what="contribution item"
        label="Contribution name"
        least={count <= 2 ? items.length : 0}
        placeholderOf={(item) => (item.is_per_parent ? 'e.g. GPTA project' : 'e.g. SSLG')}
        onChange={(next) => onChange({ ...draft, items: next })}
      />
      {subgroups.map((subgroup, index) => (
        // A subgroup has no identity but its place.
        // biome-ignore lint/suspicious/noArrayIndexKey: see above
        <fieldset key={index} className="package-editor package-editor__subgroup">
          <legend>Subgroup {index + 1}</legend>
          <div className="package-editor__head">
            <TextField
              label="Subgroup name"
              required
              maxLength={100}
              placeholder="e.g. Club activities"
              value={subgroup.title}
              onChange={(title) => setSubgroup(index, { ...subgroup, title })}
            />
            <p>
              Subgroup subtotal <strong>{moneyText(sumOf(subgroup.items, ({ amount }) => amount))}</strong>
            </p>
            <IconButton
              icon={Trash2}
              label={`Remove subgroup ${index + 1}`}
              onClick={() => onChange({ ...draft, subgroups: without(subgroups, index) })}
            />
          </div>
          <ItemRows
            items={subgroup.items}
            what="subgroup item"
            label="Sub-item name"
            least={2}
            placeholderOf={() => 'e.g. English Club'}
            onChange={(next) => setSubgroup(index, { ...subgroup, items: next })}
          />
          <div className="package-editor__actions">
            <Button
              size="sm"
              icon={Plus}
              disabled={count >= mostItems}
              onClick={() => setSubgroup(index, { ...subgroup, items: [...subgroup.items, emptyItem] })}
            >
              Add subgroup item
            </Button>
          </div>
        </fieldset>
      ))}
      <div className="package-editor__actions">
        <Button
          size="sm"
          icon={Plus}
          disabled={count >= mostItems}
          onClick={() => onChange({ ...draft, items: [...items, emptyItem] })}
        >
          Add contribution item
        </Button>
        <Button
          size="sm"
          icon={Plus}
          disabled={count >= mostItems - 1}
          onClick={() =>
            onChange({ ...draft, subgroups: [...subgroups, { title: '', items: [emptyItem, emptyItem] }] })
          }
        >
          Add subgroup
        </Button>
      </div>
      <p>
        <small>
          The nominal total is the sum of listed amounts. A family’s actual obligation varies with its number
          of enrolled children because per-learner items are multiplied per child.
        </small>
      </p>
    </section>
  );
}

/**
 * The words and the lower limit come from the caller, since top-level items and subgroup items
 * differ in both. In a subgroup the limit is fixed at two, so a third item can be removed but not
 * the second.
 */
type ItemRowsProps = {
  items: readonly ItemDraft[];
  what: string;
  label: string;
  /** So many items must stay. */
  least: number;
  /**
   * Gets the item because the example for a top-level item changes with its charge basis.
   */
  placeholderOf: (item: ItemDraft) => string;
  onChange: (items: ItemDraft[]) => void;
};

function ItemRows({ items, what, label, least, placeholderOf, onChange }: ItemRowsProps) {
  // Numbering starts at 1 in each list and closes up after a removal. The fields take their values
  // from the draft, so the texts move along with the rows.
  return items.map((item, index) => {
    // Merges into the item of this render and passes on the complete list, so the caller can store
    // it without knowing which item changed.
    const set = (changes: Partial<ItemDraft>) => onChange(replaced(items, index, { ...item, ...changes }));
    return (
      // An item has no identity but its place.
      // biome-ignore lint/suspicious/noArrayIndexKey: see above
      <div className="payment-form__line" key={index}>
        <TextField
          label={`${index + 1}. ${label}`}
          required
          maxLength={150}
          placeholder={placeholderOf(item)}
          value={item.title}
          onChange={(title) => set({ title })}
        />
        <AmountField label="Amount" value={item.amount} onChange={(amount) => set({ amount })} />
        <ChoiceField
          label="Charge basis"
          choices={bases}
          value={item.is_per_parent ? 'family' : 'learner'}
          onChange={(basis) => set({ is_per_parent: basis === 'family' })}
        />
        <IconButton
          icon={Trash2}
          label={`Remove ${what} ${index + 1}`}
          disabled={items.length <= least}
          onClick={() => onChange(without(items, index))}
        />
      </div>
    );
  });
}
