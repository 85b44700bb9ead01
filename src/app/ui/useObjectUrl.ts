import { useEffect, useState } from 'react';

/** The address under which the page can show these bytes, for as long as they are the current ones. */
export function useObjectUrl(bytes: Blob | null): string {
  const [shown, setShown] = useState({ bytes: null as Blob | null, url: '' });
  useEffect(() => {
    if (!bytes) return;
    const url = URL.createObjectURL(bytes);
    setShown({ bytes, url });
    return () => URL.revokeObjectURL(url);
  }, [bytes]);
  return bytes && shown.bytes === bytes ? shown.url : '';
}
