/*
 * Creates an account or edits an existing one in the same dialog; whether the given account has an
 * id decides which. The save dialog holds the draft and hands it to addAccount or changeAccount
 * together with the directory's school year. What the save returns is a list of arguments, which
 * is spread into onSaved, so its order must match that signature. A changed name may first have to
 * pass a question, which useNameQuestion supplies together with the check that holds back the
 * sending.
 */
import type { Draft } from '@/app/http/recordsAt';
import { Checkbox } from '@/app/ui/Checkbox';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import { useNameQuestion } from '@/app/ui/useNameQuestion';
import type { FieldOf } from '@/app/ui/useSaveForm';
import { accountStatus, editedFields, type NewAccount } from './accountRules';
import { addAccount, changeAccount } from './api';
import { RightsFields } from './RightsFields';
import type { AccountDirectory, AccountFields, AccountRecord, OpenedRecord } from './records';

type Props = {
  /** The account, or what a new one begins with. */
  account: AccountRecord | NewAccount;
  directory: AccountDirectory;
  /** `opened` is missing when nothing about it is new, `corrected` when the account is. */
  onSaved: (message: string, opened: OpenedRecord | null, corrected?: AccountRecord) => void;
  onClose: () => void;
};

export function AccountForm({ account, directory, onSaved, onClose }: Props) {
  // Null stands for a new account throughout the form: the title, the password fields, the record
  // to compare with and the request all hang on it.
  const existing = 'id' in account ? account : null;
  const year = directory.school_year_id;
  // True only where the account has a `left` entry that says it is no parent's. Without an entry
  // the comparison is with undefined and gives false, as it does for a parent who has left. When
  // true, the box for an active account is shown unticked and locked, whatever the draft holds,
  // because that value is spread after the field's own.
  const hasLeft = existing?.left?.is_parent === false;
  const { mayRename, nameQuestion } = useNameQuestion(existing);
  return (
    <SaveDialog<AccountFields | NewAccount, Parameters<Props['onSaved']>>
      size="xl"
      eyebrow="Shared identity, RBAC, and scope"
      title={existing ? `Edit ${existing.full_name || 'account'}` : 'Create NIMBRA account'}
      submitLabel={existing ? 'Save account' : 'Create account'}
      keepAs={`account ${existing?.id ?? 'new'}`}
      record={existing ? editedFields(existing) : account}
      maySend={mayRename}
      save={async (draft, options) => {
        // Two arguments are enough for a new account: `corrected` stays undefined, by which the
        // caller tells a creation from a change.
        if (!existing) {
          const opened = await addAccount(draft as Draft<NewAccount>, year, options);
          return ['Shared NIMBRA account created.', opened];
        }
        const opened = await changeAccount(existing.id, draft, year, options);
        // Put together here from the record as it was opened and the draft over it, not read from
        // the server. Details that the draft doesn't carry keep their earlier value.
        const corrected = { ...existing, ...draft } as AccountRecord;
        return ['Account identity and access updated.', opened, corrected];
      }}
      onSaved={(saved) => onSaved(...saved)}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
        <>
          {existing?.photo_type === 'student' && (
            <p className="form-grid__wide">Name changes also update the linked student record.</p>
          )}
          <TextField label="Username" required maxLength={100} autoComplete="off" {...field('username')} />
          <TextField label="Email" type="email" maxLength={200} autoComplete="off" {...field('email')} />
          <TextField label="First name" required maxLength={100} {...field('firstname')} />
          <TextField label="Middle name" maxLength={100} {...field('middlename')} />
          <TextField label="Last name" required maxLength={100} {...field('lastname')} />
          <TextField label="Suffix" maxLength={20} {...field('suffix')} />
          {!existing && <Passwords field={field as unknown as FieldOf<NewAccount>} />}
          <RightsFields
            field={field as FieldOf<AccountFields>}
            draft={draft}
            change={change}
            account={existing}
            directory={directory}
          />
          <TextField label="Position / designation" maxLength={100} {...field('position')} />
          <Checkbox
            label={
              <>
                Active account
                {hasLeft && (
                  <small className="field__hint">
                    {accountStatus(existing)}, as the personnel record says. Correct it there.
                  </small>
                )}
              </>
            }
            {...without(field('is_active'))}
            {...(hasLeft && { value: false })}
            disabled={!existing || existing.is_own || hasLeft}
          />
          {nameQuestion}
        </>
      )}
    </SaveDialog>
  );
}

/** A tick box has nothing to say of a colleague's: there are only two values. */
function without<Props extends { theirs: unknown }>({ theirs, ...field }: Props) {
  // Takes `theirs` out of the props and turns it into a plain message. The comparison is with
  // undefined, since a colleague's value may well be false, and an unticked box must be reported
  // like a ticked one.
  return { ...field, error: theirs === undefined ? undefined : 'Someone else has changed this.' };
}

/**
 * Rendered for a new account only, which is why the caller may cast `field` to the fields of
 * NewAccount: an edited record has no passwords to bind.
 */
function Passwords({ field }: { field: FieldOf<NewAccount> }) {
  const secrets = [
    { label: 'Initial password', ...field('password') },
    { label: 'Confirm password', ...field('password_confirmation') },
  ];
  // The name that `field` gives serves as the key, so it has to differ between the two. Both ask
  // for at least 12 characters and tell the browser not to fill in a stored password.
  return secrets.map((secret) => (
    <TextField
      key={secret.name}
      type="password"
      autoComplete="new-password"
      required
      minLength={12}
      maxLength={255}
      {...secret}
    />
  ));
}
