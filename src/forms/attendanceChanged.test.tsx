/*
 * Checks the two ways in which a change is heard: the event within this tab and the storage entry
 * that reaches others. An iframe of the same origin plays the other tab, because browsers send a
 * storage event only to documents other than the one that wrote.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { announce } from '@/app/events';
import { broadcastAttendanceChanged, onAttendanceChanged } from './attendanceChanged';

/**
 * Each test puts its unsubscribe function here, so the listener goes even when an expectation
 * fails.
 */
let stop = () => {};
afterEach(() => {
  stop();
  vi.restoreAllMocks();
});

test('this tab hears what changed, and hears it although the store refuses', () => {
  const heard = vi.fn();
  stop = onAttendanceChanged(heard);
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  broadcastAttendanceChanged({ section_id: 9, date: '2026-10-05' });
  announce('nimbra:attendance:changed');
  expect(heard.mock.calls).toEqual([[{ section_id: 9, date: '2026-10-05' }], [{}]]);
});

test('other tabs hear that something changed, until they stop listening', async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const otherTab = frame.contentWindow?.localStorage;
  const heard = vi.fn();
  stop = onAttendanceChanged(heard);
  broadcastAttendanceChanged({ section_id: 9 });
  const text = localStorage.getItem('nimbra_attendance_changed');
  expect(JSON.parse(text ?? '')).toEqual({ section_id: 9, changed_at: expect.any(Number) });
  heard.mockClear();
  otherTab?.setItem('another key', 'text');
  // Of these two entries only this one is heard, and as {}: section 9 is not passed on.
  otherTab?.setItem('nimbra_attendance_changed', '{"section_id":9,"changed_at":1}');
  await vi.waitFor(() => expect(heard).toHaveBeenCalled());
  otherTab?.clear();
  stop();
  broadcastAttendanceChanged();
  expect(heard.mock.calls).toEqual([[{}]]);
  frame.remove();
});
