import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation } from 'react-router';
import { useLoad } from '@/app/http/useLoad';

/** Opens the record that the link of a printed slip or a notification names. */
export function useLinkedTransaction<T>(
  load: (id: number, signal: AbortSignal) => Promise<T>,
  open: (record: NonNullable<T>) => void,
  onFailure?: (failure: unknown) => void,
): void {
  const location = useLocation();
  const id = Number(new URLSearchParams(location.search).get('transaction'));
  // Each step of a request is announced with the same link: following it once more leaves the address as it was.
  const [visit, setVisit] = useState({ location, again: 0 });
  if (visit.location !== location) {
    setVisit({ location, again: visit.again + Number(visit.location.search === location.search) });
  }
  const { data, failure } = useLoad((signal) => load(id, signal), [id, visit.again], {
    enabled: id > 0,
    isLasting: true,
  });
  const opened = useEffectEvent(open);
  const failed = useEffectEvent((reason: unknown) => onFailure?.(reason));
  useEffect(() => {
    if (data) opened(data);
  }, [data]);
  useEffect(() => {
    if (failure) failed(failure);
  }, [failure]);
}
