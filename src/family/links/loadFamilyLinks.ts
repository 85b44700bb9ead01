/*
 * Fetches the options, the list and a single family for the directory. Each loader turns the
 * selection into a request, awaits the reply and compares the two; a mismatch throws, so the load
 * fails with a message and no data is handed on.
 */
import { ShownError } from '@/app/http/reply';
import { getFamilyLinkOptions, getFamilyParents, getParentFamily } from '../api';
import type { FamilyDirectoryPage, FamilyLinkOptions } from '../familyDirectory';
import type { FamilyRecord } from '../familyRecord';
import {
  buildFamilyDirectoryParams,
  type FamilyLinkSelection,
  familyDetailMatches,
  familyListMatches,
  requireFamilyScope,
  scopeMatches,
  scopeParams,
} from '../familySelection';

// A reply about another school, year or filter than the one asked for is refused, never shown.

export async function loadOptions(
  asked: FamilyLinkSelection,
  signal: AbortSignal,
): Promise<FamilyLinkOptions> {
  const options = await getFamilyLinkOptions(scopeParams(asked), signal);
  if (scopeMatches(options, asked)) return options;
  throw new ShownError('The family-link service returned options for a different authorized scope.');
}

/** The page asked for, or the last one there is. */
export async function loadDirectory(
  selection: FamilyLinkSelection,
  signal: AbortSignal,
): Promise<FamilyDirectoryPage> {
  const directory = await getFamilyParents(buildFamilyDirectoryParams(selection), signal);
  // The served page stands in for the one asked for, so the page can't cause a refusal: asked for
  // 9 and answered with 3, the reply passes if the rest agrees.
  if (familyListMatches(directory, { ...selection, page: directory.pagination.page })) return directory;
  throw new ShownError('The family-link service returned records for a different authorized scope.');
}

export async function loadFamily(selection: FamilyLinkSelection, signal: AbortSignal): Promise<FamilyRecord> {
  // The 0 is there for the type, as useFamilyLinks enables this load only when a parentId is set.
  const family = await getParentFamily(selection.parentId ?? 0, requireFamilyScope(selection), signal);
  if (familyDetailMatches(family, selection)) return family;
  throw new ShownError('The family-link service returned a record for a different authorized scope.');
}
