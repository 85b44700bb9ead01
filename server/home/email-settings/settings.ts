/*
 * Lets the managers of a school read and save its SMTP settings, and send a test letter with them.
 * The three routes read the stored row through settingsOf, which takes the school from the viewer
 * and not from the body. A password goes no further than saveSettings, where it is checked, turned
 * into the mark that there is one, and dropped.
 */
import { type SmtpSettings, smtpSettingsDefaults } from '../../../src/home/email-settings/records.ts';
import type { Routes } from '../../core/api.ts';
import { holders } from '../../core/callers.ts';
import { upToDateBody } from '../../core/changes.ts';
import type { Database } from '../../core/database.ts';
import { forbidden, invalid } from '../../core/errors.ts';
import { emailAddress, oneOf, optional, readFields, text, wholeNumber } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { reachesSchool } from '../../directory/reach.ts';
import { writeMail } from '../mailFolder.ts';
import { type Letter, mailOf } from '../mailLayout.ts';

const managers = holders('tavrel.settings.write', 'inventory.settings');

export const emailSettingsRoutes: Routes = {
  'GET /tavrel/settings/smtp': managers(settingsOf),
  'PUT /tavrel/settings/smtp': managers(saveSettings),
  'POST /tavrel/settings/smtp/test': managers(sendTest),
};

function settingsOf({ db, viewer }: Call): SmtpSettings {
  return smtpSettingsOf(db, viewer.school_id);
}

/** Without a host when the school has set up none. */
export function smtpSettingsOf(db: Database, school: number | null): SmtpSettings {
  // The username may be NULL in the table; it is handed out as an empty text.
  const stored = db.get<SmtpSettings>(
    `SELECT smtp_host, smtp_port, COALESCE(smtp_username, '') AS smtp_username, smtp_encryption, smtp_from_email,
       smtp_from_name, password_configured FROM email_settings WHERE school_id = ?`,
    [school],
  );
  if (!stored) return smtpSettingsDefaults;
  // The table keeps the mark as a number, the page expects true or false.
  return { ...stored, password_configured: Boolean(stored.password_configured) };
}

function saveSettings(call: Call): SmtpSettings {
  const { db, viewer } = call;
  // The links to choose a password go by it, for everyone.
  if (!reachesSchool(viewer)) {
    throw forbidden(
      'The mail server is that of the whole school. An office for some classes can’t change it.',
    );
  }
  // Read before the row is replaced, because the mark of a password already set is needed below.
  const former = settingsOf(call);
  // The mark is taken out and not used, so nobody can set or clear it by sending it. The password
  // is checked apart from the fields that are stored.
  const { smtp_password, password_configured, ...sent } = call.body;
  const settings = readFields(upToDateBody({ ...call, body: sent }, former), {
    smtp_host: text(),
    smtp_port: wholeNumber(1, 65_535),
    smtp_username: optional(text()),
    smtp_encryption: oneOf('tls', 'ssl', 'none'),
    smtp_from_email: emailAddress,
    smtp_from_name: text(100),
  });
  // A save without a password keeps the mark: false here and true in the former settings give
  // true.
  const isNew = readFields({ smtp_password }, { smtp_password: optional(text(500)) }).smtp_password !== null;
  // Replaces the whole row, so each column has to be given; one left out wouldn’t keep its former
  // value.
  db.run(
    `INSERT OR REPLACE INTO email_settings (school_id, smtp_host, smtp_port, smtp_username, smtp_encryption,
       smtp_from_email, smtp_from_name, password_configured)
     VALUES (:school, :smtp_host, :smtp_port, :smtp_username, :smtp_encryption, :smtp_from_email, :smtp_from_name,
       :password_configured)`,
    { ...settings, school: viewer.school_id, password_configured: isNew || former.password_configured },
  );
  return settingsOf(call);
}

const testLetter: Letter = {
  subject: 'Test of the school’s e-mail settings',
  paragraphs: ['E-mails of the school arrive at this address. There is nothing to do.'],
  footer: 'Sent to check the settings. Replies aren’t read.',
};

function sendTest(call: Call): null {
  const { email } = readFields(call.body, { email: emailAddress });
  // The stored settings count, not what is typed in the form and still unsaved.
  const settings = settingsOf(call);
  if (!settings.smtp_host) throw invalid({ settings: ['Save the SMTP settings before you send a test.'] });
  writeMail(mailOf(settings, email, testLetter, call.now), call.now);
  return null;
}
