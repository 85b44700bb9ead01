/*
 * Makes an empty temporary folder before the tests, provides its path to them as seededSchools,
 * and returns the function that removes it with its contents afterwards.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  interface ProvidedContext {
    /** The folder of the schools that `openCopiedSchool` copies. */
    seededSchools: string;
  }
}

export default function setup({ provide }: TestProject): () => void {
  const folder = mkdtempSync(join(tmpdir(), 'seeded-schools-'));
  provide('seededSchools', folder);
  return () => rmSync(folder, { recursive: true });
}
