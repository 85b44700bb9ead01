/*
 * Keeps the open or closed state of the menu groups in local storage.
 */
import { useState } from 'react';
import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';

const groupsKey = 'nimbra:tavrel:sidebar-groups:v1';

type Groups = Record<string, boolean>;

/** Which menu groups this device shows closed: those stored as false. */
export function useCollapsedGroups() {
  const [groups, setGroups] = useState<Groups>(() => readJson<Groups>(pageStorage('local'), groupsKey) ?? {});

  const isCollapsed = (label: string) => groups[label] === false;

  function toggle(label: string) {
    // The stored value means open. An unknown group counts as open, so its first toggle stores
    // false and the next one true.
    const next = { ...groups, [label]: isCollapsed(label) };
    setGroups(next);
    writeStorageSafely(pageStorage('local'), groupsKey, JSON.stringify(next));
  }

  return { isCollapsed, toggle };
}
