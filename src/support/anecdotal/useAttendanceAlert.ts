import { useEffect, useRef } from 'react';
import { useSearchParams } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { getAttendanceAlert } from './api';
import type { AnecdotalOptions, AttendanceAlert } from './records';

/** The follow-up that the address names. Whoever may report on it gets its form, once, when no other dialog is open. */
export function useAttendanceAlert(
  options: AnecdotalOptions | null,
  isBusy: boolean,
  openForm: (alert: AttendanceAlert) => void,
) {
  const asked = useSearchParams()[0].get('attendance_alert') ?? '';
  const { data: alert, error } = useLoad((signal) => getAttendanceAlert(asked, signal), [asked], {
    enabled: asked !== '',
  });
  const opened = useRef<number | null>(null);

  useEffect(() => {
    if (isBusy || !alert?.can_create || !options?.can_create || alert.id === opened.current) return;
    opened.current = alert.id;
    openForm(alert);
  });
  return { alert, error };
}
