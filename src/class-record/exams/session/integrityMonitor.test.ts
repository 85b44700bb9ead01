/*
 * Plays lists of events on a test device with a fake clock and checks which reasons the watch
 * reports. The steps run in order after the watch has started, so an opening wait of 3,000 ms arms
 * it. Every case ends by stopping the watch and raising more events, which must add nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { watchExamIntegrity } from './integrityMonitor';
import { openTestDevice } from './testDevice';

let device: ReturnType<typeof openTestDevice>;
beforeEach(() => {
  vi.useFakeTimers();
  device = openTestDevice();
});
afterEach(() => vi.useRealTimers());

const wait = (time: number) => () => vi.advanceTimersByTime(time);
/**
 * The watch listens for some events on the window and for others on the document, so both get each
 * one.
 */
const raise = (event: string) => () => {
  device.frame.dispatchEvent(new Event(event));
  device.page.dispatchEvent(new Event(event));
};
const seen = (visibilityState: string) => () => {
  device.page.visibilityState = visibilityState;
  raise('visibilitychange')();
};
const focus = (has: boolean) => () => {
  device.page.hasFocus = () => has;
  device.frame.dispatchEvent(new Event(has ? 'focus' : 'blur'));
};
const onTouchScreen = () => {
  device.frame.matchMedia = () => ({ matches: true });
};
const [hide, show, blur, refocus] = [seen('hidden'), seen('visible'), focus(false), focus(true)];

// Arming is decided once, at 3,000 ms: a page hidden at that moment stays unwatched even after it
// shows again. A lost focus counts after 1,500 ms, so coming back at 1,400 cancels it.
test.each<[string, (() => void)[], string[]]>([
  ['another tab', [wait(3_000), hide], ['screen_switch']],
  ['another tab within three seconds', [wait(2_900), hide], []],
  ['hidden as the three seconds end', [hide, wait(3_000), show, wait(5_000), hide], []],
  ['a reload', [wait(3_000), raise('pagehide')], ['screen_switch']],
  ['the app in the background', [wait(3_000), raise('pause')], ['screen_switch']],
  ['a screenshot', [wait(3_000), raise('screenCapture')], ['screenshot']],
  ['a screenshot as the app tells it', [wait(3_000), raise('pendlet:screenshot')], ['screenshot']],
  ['another window', [wait(3_000), blur, wait(1_500)], ['screen_switch']],
  ['a notification', [wait(3_000), blur, wait(1_400), refocus, wait(5_000)], []],
  ['a keyboard on a touch screen', [onTouchScreen, wait(3_000), blur, wait(5_000)], []],
])('%s', (_, events, expected) => {
  const reported: string[] = [];
  const stop = watchExamIntegrity((reason) => reported.push(reason));
  for (const happen of events) happen();
  expect(reported).toEqual(expected);
  stop();
  for (const happen of [show, hide, raise('pause'), raise('screenCapture')]) happen();
  expect(reported).toEqual(expected);
});
