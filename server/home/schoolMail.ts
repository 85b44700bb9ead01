import type { Database } from '../core/database.ts';
import type { PublicCall } from '../core/request.ts';
import { smtpSettingsOf } from './email-settings/settings.ts';
import { writeMail } from './mailFolder.ts';
import { type Letter, mailOf } from './mailLayout.ts';

type ToSend = Omit<Letter, 'footer'> & { to: string | null | undefined };

/** Why the school can't write to someone, as the end of a sentence. */
export function whyNoMail(db: Database, school: number | null, to: ToSend['to']): string | null {
  if (!to) return 'there is no e-mail address';
  return smtpSettingsOf(db, school).smtp_host ? null : 'the school has not set up its e-mail';
}

/** Sends a letter in the school's name. Answers why it could not, as the end of a sentence; null once it is on its way. */
export function sendSchoolMail(
  { db, now }: PublicCall,
  school: number | null,
  { to, ...letter }: ToSend,
): string | null {
  const problem = whyNoMail(db, school, to);
  if (problem || !to) return problem;
  const settings = smtpSettingsOf(db, school);
  const footer = 'Sent by your school’s records office. Replies to this address aren’t read.';
  try {
    writeMail(mailOf(settings, to, { ...letter, footer }, now), now);
    return null;
  } catch (error) {
    console.error('An e-mail could not be written', error);
    return 'the mail server did not take it';
  }
}
