/*
 * Lets somebody change the SMTP settings and send a test email, and tells how the last of these
 * steps ended. `useSaveForm` keeps the draft of the settings, while the typed password lives in a
 * state of its own and joins them at the request. A save and a test lock each other out, and each
 * clears the message of the other when it starts. After a save, the stored settings go into the
 * form and to the parent.
 */
import { CircleCheck, Save } from 'lucide-react';
import { useState } from 'react';
import { fieldErrors } from '@/app/http/reply';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { useUnsavedPart } from '@/app/ui/unsavedParts';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { saveSmtpSettings, sendSmtpTest } from './api';
import { encryptions, type SmtpSettings } from './records';
import { TestMailCard } from './TestMailCard';
import './EmailSettingsForms.css';

type Props = { settings: SmtpSettings; onSaved: (settings: SmtpSettings) => void };

export function EmailSettingsForms({ settings, onSaved }: Props) {
  // Apart from the other values, of which the form sends digests.
  const [password, setPassword] = useState({ typed: '', refusal: '' });
  // The message of a save that went well. It is emptied when the next save or test begins, so that
  // it can't pass for the end of that step.
  const [saved, setSaved] = useState('');
  const { draft, field, takeStored, submit, busy, problem, unsaved, offer } = useSaveForm<
    SmtpSettings,
    SmtpSettings
  >({
    keepAs: 'email settings',
    record: settings,
    // `values` don't contain the typed password, so it is passed beside them. An empty one keeps
    // the configured password, as the field's placeholder says.
    async save(values, options) {
      try {
        return await saveSmtpSettings(values, password.typed, options);
      } catch (failure) {
        // The password has no part in `field`, so its error is picked out here. What was typed
        // stays in the field and can be corrected.
        setPassword({ ...password, refusal: fieldErrors(failure).smtp_password ?? '' });
        // Thrown on, so that `useSaveForm` learns of the failure; if it were swallowed, the save
        // would end as if it had gone well, with no settings to take over.
        throw failure;
      }
    },
    onSaved(stored) {
      takeStored(stored);
      onSaved(stored);
      // Emptying the field also ends its share in the unsaved state below. Otherwise the page
      // would still ask on leaving, although all is saved.
      setPassword({ typed: '', refusal: '' });
      setSaved('SMTP settings saved. Tavrel notifications now use the branded template.');
    },
  });
  // `unsaved` knows nothing of the password. Without the second condition, a page where just a new
  // password was typed could be left without a question.
  useUnsavedPart(unsaved || password.typed !== '');
  const test = useOperation();
  // Locks the fields during either step. The save button waits for a test, and the test card for a
  // save.
  const isBusy = busy || test.busy !== null;
  // A test comes after the save whose end stands here, which it replaces.
  const last = test.outcome ?? { text: problem || saved, failed: problem !== '' };

  return (
    <>
      <FactList
        facts={[
          ['SMTP server', draft.smtp_host || 'Not configured'],
          ['Security', draft.smtp_encryption.toUpperCase()],
          ['Credential', draft.password_configured ? 'Password secured' : 'Password required'],
          ['Sender', draft.smtp_from_email || 'Not configured'],
        ]}
      />
      {last.text && test.busy === null && (
        <div className="email-message">
          <Notice tone={last.failed ? 'danger' : 'success'} icon={last.failed ? undefined : CircleCheck}>
            {last.text}
          </Notice>
        </div>
      )}
      <div className="email-settings">
        <Card eyebrow="SMTP connection" title="Sender configuration">
          <form
            onSubmit={(event) => {
              // The browser's own submit would load the page anew. The old messages go before the
              // save starts: `last` prefers the outcome of a test, so one left standing would hide
              // how this save ended.
              event.preventDefault();
              setSaved('');
              test.clear();
              void submit(event.currentTarget);
            }}
          >
            {offer}
            <fieldset className="form-grid" disabled={isBusy}>
              <TextField label="SMTP host" required placeholder="smtp.example.com" {...field('smtp_host')} />
              <TextField label="Port" required type="number" min={1} max={65_535} {...field('smtp_port')} />
              <TextField label="Username" autoComplete="username" {...field('smtp_username')} />
              <TextField
                label="Password"
                type="password"
                autoComplete="new-password"
                placeholder={
                  draft.password_configured ? 'Configured — leave blank to retain' : 'Enter SMTP password'
                }
                name="smtp_password"
                value={password.typed}
                error={password.refusal}
                onChange={(typed) => setPassword({ typed, refusal: '' })}
              />
              <ChoiceField label="Encryption" choices={encryptions} {...field('smtp_encryption')} />
              <TextField label="Sender email" required type="email" {...field('smtp_from_email')} />
              <TextField
                label="Sender name"
                required
                className="form-grid__wide"
                {...field('smtp_from_name')}
              />
            </fieldset>
            <Button type="submit" variant="primary" icon={Save} busy={busy} disabled={test.busy !== null}>
              Save SMTP settings
            </Button>
          </form>
        </Card>
        <TestMailCard
          sending={test.busy !== null}
          disabled={busy}
          onSend={(email) => {
            // With this emptied, and the notice hidden while the test runs, an earlier success
            // can't be read as the answer to the test.
            setSaved('');
            void test.run('test', async () => {
              // Just the address is handed over, so values that were changed but not saved aren't
              // passed along. The sentence below becomes the outcome's text if this call doesn't
              // throw.
              await sendSmtpTest(email);
              return `The themed test email was sent to ${email}.`;
            });
          }}
        />
      </div>
    </>
  );
}
