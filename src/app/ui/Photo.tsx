import { type ReactEventHandler, type ReactNode, useEffect, useState } from 'react';
import { apiClient } from '@/app/http/apiClient';
import { useLoad } from '@/app/http/useLoad';
import './Photo.css';

type Props = {
  /** The server's path of the photo; empty when none is to be asked for. */
  path: string;
  version?: string | number | null;
  fallback: ReactNode;
  className: string;
  onImageLoad?: ReactEventHandler<HTMLImageElement>;
};

async function fetchPhoto(path: string, version: Props['version'], signal: AbortSignal): Promise<Blob> {
  const params = version ? { v: version } : undefined;
  const reply = await apiClient.get<Blob>(path, { params, responseType: 'blob', signal });
  return reply.data;
}

/** The address under which the page can show these bytes, for as long as they are the current ones. */
function useObjectUrl(bytes: Blob | null): string {
  const [shown, setShown] = useState({ bytes: null as Blob | null, url: '' });
  useEffect(() => {
    if (!bytes) return;
    const url = URL.createObjectURL(bytes);
    setShown({ bytes, url });
    return () => URL.revokeObjectURL(url);
  }, [bytes]);
  return bytes && shown.bytes === bytes ? shown.url : '';
}

/** A protected photo, decoration beside a written name; without one the fallback stands in its place. */
export function Photo({ path, version, fallback, className, onImageLoad }: Props) {
  const { data } = useLoad((signal) => fetchPhoto(path, version, signal), [path, version], {
    enabled: path !== '',
  });
  const url = useObjectUrl(data);
  return (
    <span className={`photo ${className} ${url ? 'has-photo' : ''}`.trim()} aria-hidden>
      {url ? <img src={url} alt="" onLoad={onImageLoad} /> : fallback}
    </span>
  );
}
