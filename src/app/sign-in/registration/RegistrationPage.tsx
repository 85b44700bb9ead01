/*
 * Shows the registration screen for students and school staff, with the kind taken from the
 * address. The outer component settles the kind, the next one loads the options and holds the
 * message of a finished registration, and the form keeps the draft and sends it. Once a message is
 * held, a panel takes the place of the form. A student who came by a Google sign-in is sent to the
 * start page instead, since that registration also opens a session.
 */
import { CircleCheckBig, UserRound, UsersRound } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Link, Navigate, useLocation, useNavigate, useParams } from 'react-router';
import { isInAnotherApp } from '@/app/export/ownWindows';
import { ShownError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { useAuth } from '@/app/session/useAuth';
import { BrandMark } from '@/app/ui/BrandMark';
import { Button } from '@/app/ui/Button';
import { bringIntoView } from '@/app/ui/bringIntoView';
import { Checkbox } from '@/app/ui/Checkbox';
import { Notice } from '@/app/ui/Notice';
import { TabLinks } from '@/app/ui/TabLinks';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { PrivacyNoticeModal } from '../PrivacyNoticeModal';
import { ApprovalSteps } from './ApprovalSteps';
import { getRegistrationOptions, register } from './api';
import { LearnerFields, StaffFields } from './RegistrationFields';
import {
  formFor,
  type GoogleRegistration,
  isComplete,
  isRegistrationKind,
  type RegistrationForm,
  type RegistrationKind,
  sentForm,
} from './registrationForm';
import './RegistrationPage.css';

/**
 * Looked up by kind, so each registration kind needs an entry here. The form reads `submit`; the
 * page around it reads the rest.
 */
const texts = {
  student: {
    access: 'Learner access',
    title: 'Student registration',
    about: 'Create your Tavrel account and submit your class tagging for school validation.',
    submit: 'Submit for approval',
    icon: UserRound,
  },
  teacher: {
    access: 'School personnel access',
    title: 'School staff registration',
    about: 'Submit a school personnel account for principal or authorized administrator approval.',
    submit: 'Register in Tavrel',
    icon: UsersRound,
  },
};

/**
 * An address such as /register/parent fits neither kind and is replaced, so that Back doesn't lead
 * to it again. For the two real kinds only a prop changes, and no key is set by kind.
 */
export function RegistrationPage() {
  const { type } = useParams();
  return isRegistrationKind(type) ? (
    <Registration kind={type} />
  ) : (
    <Navigate to="/register/student" replace />
  );
}

/**
 * The options are loaded here, above the form, and handed down whole, so the retry button on the
 * page and the fields in the form work on the same load.
 */
function Registration({ kind }: { kind: RegistrationKind }) {
  const { access, title, about, icon: Icon } = texts[kind];
  const options = useLoad(getRegistrationOptions, []);
  // An empty string means that nothing was received yet. The panel therefore needs a message with
  // text in it, and `register` puts in a sentence of its own when the server sends none.
  const [received, setReceived] = useState('');
  // Undefined until the options have come and null when the server names no year; both lead to the
  // words 'Current school year'.
  const year = options.data?.school_year;

  useEffect(() => {
    document.title = `${title} - Nimbra School Records`;
  }, [title]);

  // The retry line depends on the list, not on the error: it appears when loading has ended and
  // there are no districts, whether the request failed or the answer was empty.
  return (
    <div className="registration">
      <header className="registration__band">
        <BrandMark inverse />
        <Link to="/login">Already have an account? Sign in</Link>
      </header>
      <main className="registration__page">
        <div className="registration__heading">
          <span className="registration__emblem">
            <Icon size={24} aria-hidden />
          </span>
          <p className="eyebrow">{access}</p>
          <h1>{title}</h1>
          <p>{about}</p>
          <p>{year ? `School year ${year.year_label}` : 'Current school year'}</p>
        </div>
        <TabLinks
          label="Registration type"
          items={[
            { to: '/register/student', label: 'Student', current: kind === 'student' },
            { to: '/register/teacher', label: 'School staff', current: kind === 'teacher' },
          ]}
        />
        {options.loading && <p role="status">Loading districts and schools…</p>}
        {!options.loading && !options.data?.districts.length && (
          <p className="registration__retry">
            Districts could not be loaded. <Button onClick={options.reload}>Try again</Button>
          </p>
        )}
        {kind === 'student' && <ApprovalSteps />}
        {received ? (
          <section className="registration__received" role="status">
            <CircleCheckBig size={36} aria-hidden />
            <h2>Request received</h2>
            <p>{received}</p>
            <Link className="button button--primary button--md" to="/login">
              Return to sign in
            </Link>
          </section>
        ) : (
          <Form kind={kind} options={options} onReceived={setReceived} />
        )}
      </main>
    </div>
  );
}

/**
 * The whole result of the load is passed, not just its data, because the form must tell a list
 * that is still on its way from one that is empty.
 */
type FormProps = {
  kind: RegistrationKind;
  options: ReturnType<typeof useLoad<Awaited<ReturnType<typeof getRegistrationOptions>>>>;
  onReceived: (message: string) => void;
};

/** Whoever came here by a Google sign-in gets a session with the registration, and waits in it. */
function useGoogleRegistration() {
  // `useSignIn` puts `googleRegistration` into the history state when it sends someone here. It is
  // read at the first render only, so a later location without it doesn't take it away.
  const { state } = useLocation();
  // The other tab doesn't know of it.
  const [person] = useState<GoogleRegistration | undefined>(state?.googleRegistration);
  const { registerGoogleStudent } = useAuth();

  // The form is spread last, so an e-mail corrected by the user wins over the one from Google.
  // `sentForm` gets 'student' and blanks both passwords. A refusal must be thrown, since a
  // returned string counts as success.
  async function registerWith(google: GoogleRegistration, form: RegistrationForm): Promise<string> {
    const result = await registerGoogleStudent({ ...google, ...sentForm('student', form) });
    if (result.ok) return result.message ?? '';
    // Only the first refused field is named: a refusal of `lrn` and `email`, in that order, gives
    // `lrn`. Without such a map `field` is undefined.
    const [field] = Object.keys(result.refused ?? {});
    throw new ShownError(result.message, field);
  }
  return { person, registerWith };
}

/**
 * The submit button waits for `isComplete`: a student needs only the accepted notice, staff also a
 * password of at least 8 characters that equals its confirmation. The other fields aren't looked
 * at there.
 */
function Form({ kind, options, onReceived }: FormProps) {
  const { person, registerWith } = useGoogleRegistration();
  // On the staff tab the Google account is left out of the sending, and `register` is used with
  // the typed password. The name and e-mail from Google are still handed to the form as its
  // starting record.
  const google = kind === 'student' ? person : undefined;
  const { authenticated } = useAuth();
  const navigate = useNavigate();
  const { draft, field, change, submit, busy, problem } = useSaveForm<RegistrationForm, string>({
    keepAs: null,
    record: formFor(person),
    save: (form) => (google ? registerWith(google, form) : register(kind, form)),
    // With Google the entry is replaced, so Back doesn't return to a form that was already sent.
    // Otherwise the message removes the form, and the page scrolls up from the button at its foot
    // to the panel.
    onSaved(message) {
      if (google) return navigate('/', { replace: true });
      onReceived(message);
      window.scrollTo({ top: 0, behavior: 'smooth' });
    },
  });
  const { data } = options;
  // Null stands for districts still loading, an empty list for none. After a failed load there is
  // no data and `loading` is false, so the fields get [] and stop saying that they load.
  const school = {
    change,
    districts: data?.districts ?? (options.loading ? null : []),
    schoolYear: data?.school_year?.id,
  };
  const { value: accepted, ...consent } = field('accept_privacy');
  // The last hook has to stand above the redirect that follows, because React needs the same hooks
  // in the same order at each render.
  const [noticeOpen, setNoticeOpen] = useState(false);
  // The session may have opened by a new start of the page.
  if (google && authenticated) return <Navigate to="/" replace />;
  return (
    <form
      className="registration__form"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load a new page, and the draft
        // would be gone.
        event.preventDefault();
        void submit(event.currentTarget);
      }}
    >
      {options.error && <Notice tone="danger">{options.error}</Notice>}
      <fieldset className="form-grid" disabled={busy}>
        {kind === 'student' ? (
          <LearnerFields field={field} school={school} />
        ) : (
          <StaffFields
            field={field}
            school={school}
            positions={data?.positions ?? []}
            designations={data?.designations ?? []}
          />
        )}
        <Checkbox
          className="form-grid__wide"
          name={consent.name}
          error={consent.error}
          value={accepted}
          onChange={consent.onChange}
          label={
            <>
              I have read and accept the{' '}
              <Link
                to="/privacy"
                target="_blank"
                onClick={(event) => {
                  // A new window would take the place of this one there, with all that was typed.
                  if (!isInAnotherApp()) return;
                  // Stops the link from opening its window; the notice is then shown over the
                  // form, which stays mounted with its draft.
                  event.preventDefault();
                  setNoticeOpen(true);
                }}
              >
                Nimbra privacy notice
              </Link>{' '}
              and understand that registration is reviewed within school scope.
            </>
          }
        />
      </fieldset>
      {problem && (
        <div ref={bringIntoView}>
          <Notice tone="danger">{problem}</Notice>
        </div>
      )}
      <footer className="registration__actions">
        <Link to="/login">Back to sign in</Link>
        <Button type="submit" variant="primary" busy={busy} disabled={!isComplete(kind, draft)}>
          {busy ? 'Submitting…' : texts[kind].submit}
        </Button>
      </footer>
      <PrivacyNoticeModal open={noticeOpen} onClose={() => setNoticeOpen(false)} />
    </form>
  );
}
