/*
 * Asks for one address and hands it to the parent, which does the sending and tells by sending and
 * disabled how the button stands. Nothing is sent from here, and no settings of the neighbouring
 * form are passed along.
 */
import { Send } from 'lucide-react';
import { useState } from 'react';
import { assetUrl } from '@/app/config/addresses';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';

type Props = { sending: boolean; disabled: boolean; onSend: (email: string) => void };

/** The server sends it with what it has stored, whatever the form beside it says. */
export function TestMailCard({ sending, disabled, onSend }: Props) {
  // Kept here and handed up at the submit. It is not emptied afterwards, so a second test to the
  // same address needs no typing.
  const [email, setEmail] = useState('');
  return (
    <Card
      eyebrow="Delivery test"
      title="Send themed test"
      aside={
        <span className="test-mail__brand">
          <img src={assetUrl('tavrel-logo.png')} alt="" width={32} height={32} />
          NIMBRA School Records
        </span>
      }
    >
      <p>
        The email uses the same navy, blue, teal, gold, and NIMBRA School Records identity as the website and
        Android app.
      </p>
      <form
        onSubmit={(event) => {
          // Without this the browser would submit the form by itself and load the page anew,
          // losing what is typed.
          event.preventDefault();
          onSend(email);
        }}
      >
        <TextField
          label="Recipient email"
          type="email"
          required
          placeholder="admin@school.example"
          value={email}
          onChange={setEmail}
        />
        <Button type="submit" variant="primary" icon={Send} busy={sending} disabled={disabled}>
          Send test email
        </Button>
      </form>
      <Notice title="Backend-only delivery">
        SMTP credentials are never returned to the browser or APK.
      </Notice>
    </Card>
  );
}
