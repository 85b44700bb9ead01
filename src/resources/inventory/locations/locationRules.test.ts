/*
 * Checks that linkedRoomFields keeps a typed name, takes the room's building and type, and turns a
 * floor of null into an empty string.
 */
import { expect, it } from 'vitest';
import { locationFormDefaults } from '../formDefaults';
import { linkedRoomFields } from './locationRules';

it('fills a new location from its room, but leaves what was typed', () => {
  const room = { id: 1, room_name: 'Room 7', building: 'Main', floor: null, room_type: 'laboratory' };
  expect(linkedRoomFields(room, { ...locationFormDefaults, name: 'Physics store' })).toEqual({
    name: 'Physics store',
    building: 'Main',
    floor: '',
    room_type: 'laboratory',
  });
});
