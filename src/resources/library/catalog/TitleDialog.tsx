/*
 * Holds the form that adds a title or edits one, inside a SaveDialog that supplies the draft and
 * the binding of each field. Without a book the form starts from the blank title and saves through
 * addBook. With one it starts from the book's own values and passes only the changed fields to
 * changeBook. The saved book goes back to the caller through onSaved.
 */
import { useState } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import { changedFields } from '../../changedFields';
import type { Condition } from '../../conditions';
import { FormSectionHeader } from '../../inventory/FormSectionHeader';
import { addBook, type BookBody, changeBook, type LibraryBook } from '../api';
import { bookConditions } from '../vocabulary';

/**
 * This serves both as the blank form and as the list of editable fields, since formOf takes its
 * names from these keys.
 */
const newTitle: BookBody = {
  title: '',
  author: '',
  isbn: '',
  publisher: '',
  category_id: '',
  accession_number: '',
  call_number: '',
  subject_area: '',
  grade_level_id: '',
  location: '',
  condition_status: 'good',
  total_copies: 1,
};

/** The editable fields of a title. */
function formOf(book: LibraryBook): BookBody {
  const names = Object.keys(newTitle) as (keyof BookBody)[];
  // Null and undefined become empty text for the inputs. A count of 0 copies stays 0, which ||
  // would have blanked.
  return Object.fromEntries(names.map((name) => [name, book[name] ?? ''])) as BookBody;
}

type Props = {
  /** None for a new title. */
  book: LibraryBook | null;
  conditions: readonly Condition[];
  onSaved: (book: LibraryBook) => void;
  onClose: () => void;
};

export function TitleDialog({ book, conditions, onSaved, onClose }: Props) {
  // Worked out once, on the first render, so the starting values hold still even if the caller
  // passes another book object later. Editing a different title therefore needs a freshly mounted
  // dialog.
  const [record] = useState(() => (book ? formOf(book) : newTitle));
  // The keepAs key carries the id, as in “library title 12”, so titles don't share one; a new
  // title uses the word “new”. The condition choices are given the starting condition, not the
  // drafted one. For an existing title the copies hint adds up assigned and borrowed: 4 and 2 read
  // as 6 with learners.
  return (
    <SaveDialog
      size="lg"
      eyebrow="Library inventory"
      title={book ? 'Edit library title' : 'Add library title'}
      submitLabel="Save title"
      keepAs={`library title ${book?.id ?? 'new'}`}
      record={record}
      save={(draft, options) =>
        book ? changeBook(book.id, changedFields(draft, options), options) : addBook(draft, options)
      }
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field) => (
        <>
          <FormSectionHeader
            icon="book"
            title="Title information"
            description="Record the details used to find this learning resource."
          />
          <TextField label="Title" required {...field('title')} />
          <TextField label="Author" {...field('author')} />
          <TextField label="Publisher" {...field('publisher')} />
          <TextField label="ISBN" {...field('isbn')} />
          <TextField label="Subject area" {...field('subject_area')} />
          <TextField label="Accession number" {...field('accession_number')} />
          <TextField label="Call number" {...field('call_number')} />
          <FormSectionHeader
            icon="stock"
            title="Copies and storage"
            description="Set the location, physical condition, and copy counts."
          />
          <TextField label="Location" {...field('location')} />
          <ChoiceField
            label="Condition"
            {...field('condition_status')}
            choices={withHeld(bookConditions(conditions), record.condition_status)}
            onChange={(value) => field('condition_status').onChange(value as Condition)}
          />
          <TextField
            label="Total copies"
            type="number"
            min={0}
            required
            hint={
              book
                ? `Learners have ${book.assigned_copies + book.borrowed_copies} of them; the others are available.`
                : 'All of them are available at first.'
            }
            {...field('total_copies')}
          />
        </>
      )}
    </SaveDialog>
  );
}
