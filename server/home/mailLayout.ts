/*
 * Turns a letter made of plain text into the full text of a mail with an HTML page. mailOf lays
 * the page out, encodes it in base64 and sets the headers before it. The texts are escaped where
 * they enter the page, so callers pass them as they are; HTML in them would be shown as letters.
 */
import type { SmtpSettings } from '../../src/home/email-settings/records.ts';

export type Letter = {
  /**
   * Used twice, as the header of the mail and as the heading of the page.
   */
  subject: string;
  paragraphs: string[];
  /**
   * Without it the page has no button.
   */
  link?: { label: string; address: string };
  /** Below the letter, in small print. */
  footer: string;
};

/** Text that people typed, as a mail header takes it, in words of at most 75 letters. None can begin another header. */
const encoded = (text: string) =>
  (text.match(/.{1,11}/gsu) ?? [])
    .map((part) => `=?UTF-8?B?${Buffer.from(part).toString('base64')}?=`)
    .join(' ');

/**
 * The double quote is included because the address of a link stands inside a quoted attribute.
 */
const escaped = (text: string) => text.replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`);

/**
 * Escapes first and breaks the lines afterwards, or the line breaks would themselves be escaped.
 */
const paragraph = (text: string) =>
  `<p style="margin:0 0 12px">${escaped(text).replace(/\r?\n/g, '<br>')}</p>`;

const button = ({ label, address }: NonNullable<Letter['link']>) =>
  `<p style="margin:20px 0"><a href="${escaped(address)}" style="display:inline-block;padding:12px 20px;
background:#1c5d99;color:#ffffff;text-decoration:none"><strong>${escaped(label)}</strong></a></p>`;

/** In the school's colours; mail programs know only tables and styles of their own. */
const page = (sender: string, { subject, paragraphs, link, footer }: Letter) => `<!doctype html>
<html lang="en"><meta name="viewport" content="width=device-width"><body style="margin:0;background:#eef3f8;font-family:Arial,sans-serif;color:#16324f">
<table role="presentation" width="100%" cellpadding="0" cellspacing="0"><tr><td align="center" style="padding:24px">
<table role="presentation" width="100%" cellpadding="0" cellspacing="0" style="max-width:560px;background:#ffffff">
<tr><td style="padding:20px 28px;background:#0b2545;border-bottom:4px solid #d9a521;color:#ffffff;font-size:18px">
<strong>${escaped(sender)}</strong></td></tr>
<tr><td style="padding:28px 28px 16px;font-size:15px;line-height:1.5">
<h1 style="margin:0 0 12px;font-size:20px;color:#1c5d99">${escaped(subject)}</h1>
${paragraphs.map(paragraph).join('\n')}
${link ? button(link) : ''}</td></tr>
<tr><td style="padding:14px 28px;border-top:3px solid #1b998b;font-size:12px;color:#51677d">
${escaped(footer)}</td></tr>
</table></td></tr></table></body></html>`;

/**
 * A letter needs no more than the sender, so the settings of the server aren’t asked for.
 */
type Sender = Pick<SmtpSettings, 'smtp_from_name' | 'smtp_from_email'>;

export function mailOf(
  { smtp_from_name, smtp_from_email }: Sender,
  to: string,
  letter: Letter,
  now: Date,
): string {
  // Comes as one long line and is cut below to 76 letters, the most that MIME allows: 160 letters
  // give lines of 76, 76 and 8.
  const body = Buffer.from(page(smtp_from_name, letter)).toString('base64');
  // The first empty entry ends the headers, the last one closes the final line. Name and subject
  // are encoded, but both addresses go in unchanged, so callers have to check them before.
  return [
    `From: ${encoded(smtp_from_name)} <${smtp_from_email}>`,
    `To: ${to}`,
    `Subject: ${encoded(letter.subject)}`,
    `Date: ${now.toUTCString().replace('GMT', '+0000')}`,
    'MIME-Version: 1.0',
    'Content-Type: text/html; charset=UTF-8',
    'Content-Transfer-Encoding: base64',
    '',
    ...(body.match(/.{1,76}/g) ?? []),
    '',
  ].join('\r\n');
}
