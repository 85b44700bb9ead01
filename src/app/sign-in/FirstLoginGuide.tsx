/*
 * A static reference that tells learners, guardians and personnel which credentials to use for
 * their first sign-in. Learners and guardians share one small table that differs in its username
 * row, while personnel get a sentence.
 */
import { FactList } from '@/app/ui/FactList';
import './FirstLoginGuide.css';

/**
 * The username here is a description of what to type, such as 'your 12-digit LRN', not the name of
 * an account. The password row is fixed because it reads the same for both groups that use the
 * table.
 */
function Credentials({ username }: { username: string }) {
  return (
    <FactList
      className="first-login-guide__credentials"
      facts={[
        ['Username:', username],
        ['Initial password:', 'the one that your school issued to you'],
      ]}
    />
  );
}

export function FirstLoginGuide() {
  return (
    <section className="first-login-guide" aria-label="Nimbra first-login reference">
      <header>
        <h2>First-login reference</h2>
        <p>Use the same initial credentials issued in the main Nimbra login page.</p>
      </header>
      <section>
        <h3>Learner login</h3>
        <Credentials username="your 12-digit LRN" />
      </section>
      <section>
        <h3>Parent / guardian login</h3>
        <Credentials username="F, M, or G + the child’s LRN" />
        <p className="first-login-guide__key">F = Father, M = Mother, G = Guardian</p>
      </section>
      <section>
        <h3>Teachers and personnel</h3>
        <p>Use your authorized Morvad email or existing Nimbra username and temporary password.</p>
      </section>
      <p className="first-login-guide__close">
        On the first successful sign-in, Tavrel asks you to create a private password and accept the current
        privacy notice. Never send credentials through chat or social media.
      </p>
    </section>
  );
}
