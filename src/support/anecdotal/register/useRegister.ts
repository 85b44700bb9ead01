/*
 * Loads the list of records and the options for their forms side by side, both for one school and
 * year, and hands them out together with that scope. The mode taken from the access decides which
 * list is asked for; the options don't depend on it.
 */
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { getAnecdotalOptions, getAnecdotalRegister } from '../api';
import { normalizeAnecdotalList } from '../normalizeRecords';
import { modeOf } from './registerRules';

/** The records that someone may see in the chosen school and year, and what their forms offer. */
export function useRegister() {
  const { access, nimbraContext: context } = useWorkspace();
  const mode = modeOf(access);
  // The chosen school wins over the assigned one; with neither, the id stays undefined.
  const school_id = context.school?.id ?? context.assigned_school?.id;
  const school_year_id = context.school_year?.id;
  const scope = { school_id, school_year_id };
  const list = useLoad(
    async (signal) => normalizeAnecdotalList(await getAnecdotalRegister(mode, { scope, signal })),
    [mode, school_id, school_year_id],
    { fallback: 'Anecdotal records could not be loaded.', keepAs: 'anecdotal' },
  );
  const options = useLoad((signal) => getAnecdotalOptions({ scope, signal }), [school_id, school_year_id], {
    keepAs: 'anecdotal options',
  });
  async function reload() {
    await Promise.all([list.reload(), options.reload()]);
  }
  // False as soon as options are held, so reloading them doesn't count as opening again.
  const opening = !options.data && options.loading;
  return { mode, ...scope, list, options: options.data, opening, reload };
}
