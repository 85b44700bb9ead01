import { UserRound } from 'lucide-react';
import { type ReactEventHandler, useMemo } from 'react';
import { Photo } from './Photo';
import { photoInitials } from './photoInitials';

type Id = number | string | null;

type Props = {
  type?: string;
  personId?: Id;
  parentId?: Id;
  /** The record's own word on whether there is a photo; without one no request is made. */
  ready?: boolean;
  name?: string | null;
  className?: string;
  /** The signed-in person's own photo. */
  self?: boolean;
  onImageLoad?: ReactEventHandler<HTMLImageElement>;
  iconFallback?: boolean;
  /** Another path on the server to take the photo from. */
  endpointOverride?: string;
  /** When the photo last changed: another value fetches it anew. */
  version?: string | null;
};

function photoPath({ type, personId, parentId, ready = true, self, endpointOverride }: Props): string {
  if (!ready || !(self || personId || parentId)) return '';
  if (endpointOverride) return endpointOverride;
  if (self) return '/tavrel/profile/image';
  if (parentId) return `/family-links/parents/${parentId}/photo`;
  return `/tavrel/${type === 'teacher' ? 'teachers' : 'accounts'}/${personId}/photo`;
}

export function PersonPhoto(props: Props) {
  const { name = 'Person', className = 'person-photo', iconFallback = false, onImageLoad, version } = props;
  const initials = useMemo(() => photoInitials(name || 'P'), [name]);
  return (
    <Photo
      path={photoPath(props)}
      version={version}
      className={className}
      onImageLoad={onImageLoad}
      fallback={iconFallback || !initials ? <UserRound /> : initials}
    />
  );
}
