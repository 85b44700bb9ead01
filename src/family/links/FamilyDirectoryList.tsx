/*
 * Draws one page of the family directory as cards, each a button that reports its parent's id. The
 * rows pass through useWholeList, which gets the page shown and a way to load others, and gives
 * back the rows to draw and a notice. The pager keeps to the pagination of the page given.
 * Choosing, paging and fetching are left to the owner through the callbacks.
 */
import { ChevronRight } from 'lucide-react';
import { useId } from 'react';
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { NameButton } from '@/app/ui/NameButton';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import { StatePanel } from '@/app/ui/StatePanel';
import { useWholeList } from '@/app/ui/useWholeList';
import type { FamilyDirectoryPage, FamilyDirectoryRow } from '../familyDirectory';
import './FamilyDirectoryList.css';

type Props = {
  directory: FamilyDirectoryPage;
  onChoose: (parentId: number) => void;
  onPage: (page: number) => void;
  /** Another page of the same list. */
  onLoad: (page: number, signal: AbortSignal) => Promise<FamilyDirectoryPage>;
};

export function FamilyDirectoryList({ directory, onChoose, onPage, onLoad }: Props) {
  const { parents, pagination } = directory;
  const { page, perPage, lastPage, total } = pagination;
  // This has to stay above the early return for an empty list, since React needs the same hooks in
  // the same order on each render.
  const { rows, notice } = useWholeList({
    shown: { rows: parents, page, pageSize: perPage, total },
    // Translates a directory page into the hook's terms. The total is taken from the fresh reply,
    // so it can differ from the one shown if the list has changed meanwhile.
    load: async (part, signal) => {
      const { parents: loaded, pagination: of } = await onLoad(part.page, signal);
      return { rows: loaded, total: of.total };
    },
  });
  if (parents.length === 0) {
    return (
      <StatePanel
        type="empty"
        compact
        title="No family links in this authorized scope"
        message="No active learner-parent relationship matches the selected scope and filters."
      />
    );
  }
  return (
    <Card
      eyebrow="Active learner relationships"
      title="Family directory"
      aside={<p>{counted(total, 'record')}</p>}
    >
      <ul className="family-cards">
        {rows.map((parent) => (
          <li key={parent.id}>
            <ParentCard parent={parent} onChoose={() => onChoose(parent.id)} />
          </li>
        ))}
      </ul>
      <PaginationBar page={page} pages={lastPage} total={total} pageSize={perPage} onChange={onPage} />
      {notice}
    </Card>
  );
}

function ParentCard({ parent, onChoose }: { parent: FamilyDirectoryRow; onChoose: () => void }) {
  const { id, displayName, childrenCount, relationshipLabels, sections, profilePhotoReady } = parent;
  // The aria-label replaces the button's content as its name, so the relationships, count and
  // sections are tied to it as a description through this id. Each card needs an id of its own, as
  // many of them share the page.
  const aboutId = useId();
  return (
    <NameButton
      className="family-cards__parent"
      aria-label={`Open family tree for ${displayName}`}
      aria-describedby={aboutId}
      onClick={onChoose}
    >
      <PersonPhoto parentId={id} ready={profilePhotoReady} name={displayName} />
      <span id={aboutId}>
        <strong>{displayName}</strong>
        <small>
          {relationshipLabels.join(' · ')} · {counted(childrenCount, 'active learner')} in this scope
        </small>
        <span className="family-cards__sections">
          {sections.map(({ id: section, name, gradeName }) => (
            <Badge key={section}>{gradeName ? `${gradeName} — ${name}` : name}</Badge>
          ))}
        </span>
      </span>
      <ChevronRight size={18} aria-hidden />
    </NameButton>
  );
}
