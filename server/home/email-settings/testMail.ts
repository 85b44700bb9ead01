/*
 * Builds the test letter as the full text of a mail: headers, an empty line, and an HTML page in
 * base64. The sender’s name is used in a header and in the page, and is encoded differently for
 * each.
 */
import type { SmtpSettings } from '../../../src/home/email-settings/records.ts';

const subject = 'Test of the school’s e-mail settings';

/** Text that people typed, as a mail header takes it, in words of at most 75 letters. None can begin another header. */
const encoded = (text: string) =>
  (text.match(/.{1,11}/gsu) ?? [])
    .map((part) => `=?UTF-8?B?${Buffer.from(part).toString('base64')}?=`)
    .join(' ');

/**
 * Replaces in a single pass, so the & of a reference just made isn’t replaced again.
 */
const escaped = (text: string) => text.replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`);

/** In the school's colours; mail programs know only tables and styles of their own. */
const page = (sender: string) => `<!doctype html>
<html lang="en"><body style="margin:0;background:#eef3f8;font-family:Arial,sans-serif;color:#16324f">
<table role="presentation" width="100%" cellpadding="0" cellspacing="0"><tr><td align="center" style="padding:24px">
<table role="presentation" width="560" cellpadding="0" cellspacing="0" style="max-width:100%;background:#ffffff">
<tr><td style="padding:20px 28px;background:#0b2545;border-bottom:4px solid #d9a521;color:#ffffff;font-size:18px">
<strong>${escaped(sender)}</strong></td></tr>
<tr><td style="padding:28px;font-size:15px;line-height:1.5">
<h1 style="margin:0 0 12px;font-size:20px;color:#1c5d99">${subject}</h1>
<p style="margin:0">E-mails of the school arrive at this address. There is nothing to do.</p></td></tr>
<tr><td style="padding:14px 28px;border-top:3px solid #1b998b;font-size:12px;color:#51677d">
Sent to check the settings. Replies aren’t read.</td></tr>
</table></td></tr></table></body></html>`;

export function testMail({ smtp_from_name, smtp_from_email }: SmtpSettings, to: string, now: Date): string {
  const body = Buffer.from(page(smtp_from_name)).toString('base64');
  // A header word takes 11 letters. At 4 bytes each these are 44 bytes, so 60 letters of base64
  // and 12 around them, 72 in all; with 12 letters it could be 76, over the limit of 75.
  return [
    `From: ${encoded(smtp_from_name)} <${smtp_from_email}>`,
    `To: ${to}`,
    `Subject: ${encoded(subject)}`,
    `Date: ${now.toUTCString().replace('GMT', '+0000')}`,
    'MIME-Version: 1.0',
    'Content-Type: text/html; charset=UTF-8',
    'Content-Transfer-Encoding: base64',
    '',
    ...(body.match(/.{1,76}/g) ?? []),
    '',
  ].join('\r\n');
}
