/*
 * Lets the catalogue of services be added to, edited and archived from a page that places the
 * parts itself. The hook returns buttons, a notice and dialogs separately, all driven by the same
 * state. Each successful change ends in onChanged, by which the caller can load its data anew.
 */
import { Archive, Pencil, Plus } from 'lucide-react';
import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Notice } from '@/app/ui/Notice';
import { PhoneActionButton } from '@/app/ui/PhoneActionButton';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { archiveServiceCategory } from '../api';
import type { HealthServiceCategory } from '../records';
import { CategoryDialog } from './CategoryDialog';

/** Keeps the catalogue of services: its buttons, what went wrong, and its dialogs. */
export function useCategoryActions(category: HealthServiceCategory | undefined, onChanged: () => void) {
  // Null means closed, an empty object a new category, and one with `category` an edit. The dialog
  // keeps the category it was opened with, even if another is chosen meanwhile.
  const [edited, setEdited] = useState<{ category?: HealthServiceCategory } | null>(null);
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();

  async function archive({ id, name }: HealthServiceCategory) {
    const isSure = await confirmAction({
      text: `Archive the ${name} service category? Existing service records will be retained.`,
      confirmLabel: 'Archive',
      danger: true,
    });
    if (!isSure) return;
    const fallback = 'The service category could not be archived.';
    // Only a success calls onChanged. After a failure the outcome holds the text for the notice,
    // and the caller's data stays as it is.
    if (await run('archive', () => archiveServiceCategory(id), fallback)) onChanged();
  }

  return {
    buttons: (
      <>
        <PhoneActionButton icon={Plus} label="Add category" onClick={() => setEdited({})} />
        <PhoneActionButton
          icon={Pencil}
          label="Edit category"
          disabled={!category || category.is_archived}
          onClick={() => setEdited({ category })}
        />
        <PhoneActionButton
          icon={Archive}
          label="Archive"
          className="button button--danger"
          disabled={!category || category.is_archived || busy !== null}
          onClick={() => category && archive(category)}
        />
      </>
    ),
    notice: outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>,
    dialogs: (
      <>
        {edited && (
          <CategoryDialog
            category={edited.category}
            onClose={() => setEdited(null)}
            onSaved={() => {
              // Closes the dialog here, as its own onClose serves only for leaving it without
              // saving.
              setEdited(null);
              onChanged();
            }}
          />
        )}
        {confirmationModal}
      </>
    ),
  };
}
