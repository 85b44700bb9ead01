/** An e-mail address that breaks before its “@” where it doesn't fit. Other texts stay as they are. */
export function EmailText({ address }: { address: string }) {
  const at = address.indexOf('@');
  if (at < 1) return address;
  return (
    <>
      {address.slice(0, at)}
      <wbr />
      {address.slice(at)}
    </>
  );
}
