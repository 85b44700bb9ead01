type Contact = { contact_number?: string | null; email?: string | null };

const ascending = ['0123456', '1234567', '2345678', '3456789'];

/** Entered where a form asked for a number that nobody has. */
const isMadeUp = (digits: string) =>
  /(\d)\1{6}/.test(digits) || ascending.some((run) => digits.includes(run));

/** However they were typed: 0917 555 0199 and +63 917-555-0199 are the same. */
const numbersIn = (text: string | null | undefined) =>
  (text ?? '')
    .split(/[/,;]/)
    .map((number) => number.replace(/\D/g, ''))
    .filter((digits) => digits.length >= 7 && !isMadeUp(digits))
    .map((digits) => digits.replace(/^(63|0)/, ''));

/** Some records say "none" instead. */
const addressIn = (text: string | null | undefined) =>
  text?.includes('@') ? text.trim().toLowerCase() : undefined;

export const hasNumber = ({ contact_number }: Contact) => numbersIn(contact_number).length > 0;

/** Whether two entries name the same phone or the same e-mail address. */
export function shareContact(one: Contact, other: Contact): boolean {
  const numbers = numbersIn(other.contact_number);
  const address = addressIn(one.email);
  return (
    numbersIn(one.contact_number).some((number) => numbers.includes(number)) ||
    (address !== undefined && address === addressIn(other.email))
  );
}
