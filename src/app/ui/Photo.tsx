import { type ReactEventHandler, type ReactNode, useState } from 'react';
import { isPrinting } from '@/app/export/usePrinting';
import { cachedGet } from '@/app/http/apiClient';
import { useLoad } from '@/app/http/useLoad';
import { useObjectUrl } from './useObjectUrl';
import './Photo.css';

type Props = {
  /** The server's path of the photo; empty when none is to be asked for. */
  path: string;
  version?: string | number | null;
  fallback: ReactNode;
  className: string;
  onImageLoad?: ReactEventHandler<HTMLImageElement>;
};

/** Whoever stands on a page many times, as a teacher does in a class program, is asked for once. */
async function fetchPhoto(path: string, version: Props['version']): Promise<Blob> {
  const params = version ? { v: version } : undefined;
  const reply = await cachedGet<Blob>(path, { params, responseType: 'blob' });
  return reply.data;
}

/** A protected photo, decoration beside a written name; without one the fallback stands in its place. */
export function Photo({ path, version, fallback, className, onImageLoad }: Props) {
  // What stands on the page only for its paper is gone before a photo could come.
  const [isForPaper] = useState(isPrinting);
  const isAsked = path !== '' && !isForPaper;
  const { data, failure } = useLoad(() => fetchPhoto(path, version), [path, version], {
    enabled: isAsked,
    isLasting: true,
  });
  const url = useObjectUrl(data);
  const isComing = isAsked && !url && !failure;
  return (
    <span
      className={`photo ${className} ${url ? 'has-photo' : ''}`.trim()}
      aria-hidden
      aria-busy={isComing || undefined}
    >
      {url ? <img src={url} alt="" onLoad={onImageLoad} /> : fallback}
    </span>
  );
}
