/*
 * Holds the state of the LAC certificates screen and runs its downloads and approvals. The address
 * names the event and the filters; the register is loaded for that event, and what is shown,
 * ticked, previewed or up for approval is derived from it on each render. State that belongs to
 * one event is keyed by event_id through useStateOf. Downloads and approvals share one operation,
 * and so one outcome, while planning has its own. A write that answers with a register puts it in
 * place of the loaded one, and the derived values follow.
 */
import { useState } from 'react';
import { downloadFile } from '@/app/export/download';
import { ShownError } from '@/app/http/reply';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { useWorkspace } from '@/app/shell/workspace';
import { exportFailure } from '../../kit/exportFailure';
import { getLacRegister, saveLacOverrides } from '../api';
import { lacCertificateDocument } from '../certificateDocuments';
import { exportLacCertificates } from '../exportCertificates';
import type { LacItem, LacRegister } from '../records';
import { useCertificateSelection } from '../useCertificateSelection';
import { useStateOf } from '../useStateOf';
import {
  eligibilityChoices,
  filterLacCertificates,
  lacCertificateKey,
  lacTypeOf,
  typeChoices,
} from './lacRules';
import { useLacPlanning } from './planning/useLacPlanning';

/** Approves certificates, or takes the approval back. */
export type Approval = { enabled: boolean; items: readonly LacItem[] };

const values = (choices: readonly { value: string }[]) => choices.map(({ value }) => value);
/**
 * One shared array, so that the fallback is the same object on each render.
 */
const noItems: readonly LacItem[] = [];

export type LacCertificates = ReturnType<typeof useLacCertificates>;

export function useLacCertificates() {
  const { nimbraContext: context } = useWorkspace();
  // While another event loads, the frame around its certificates stays as it is.
  const [frame, setFrame] = useState<LacRegister | null>(null);
  // The event ids come from the frame, so there is no list of them before the first register has
  // arrived.
  const { filters, set } = useAddressFilters(
    { event_id: '', preview: '', search: '', type: 'all', eligibility: 'all', layout: 'list' },
    {
      event_id: frame?.events && ['', ...frame.events.map(({ id }) => String(id))],
      type: values(typeChoices),
      eligibility: values(eligibilityChoices),
      layout: ['list', 'grid'],
    },
  );
  const { event_id } = filters;
  const register = useLoad((signal) => getLacRegister(event_id, signal), [event_id], {
    keepAs: 'LAC certificates',
  });
  // React allows setting state while rendering if a condition ends it. Here the next pass finds
  // data and frame equal; without the comparison it would render without end.
  if (register.data && register.data !== frame) setFrame(register.data);

  const items = register.data?.items ?? noItems;
  const manages = Boolean(frame?.manager_view);
  // For anyone but a manager, the search, type and eligibility in the address have no effect.
  const shown = manages ? filterLacCertificates(items, filters) : items;
  const selection = useCertificateSelection(event_id, shown, lacCertificateKey);
  const [chosen, choose] = useStateOf<string | null>(event_id, null);
  const [listed, list] = useStateOf(event_id, noItems);
  const [asked, setApproval] = useStateOf<Approval | null>(event_id, null);
  // The items asked about are looked up again by key, so after a reload the approval holds the
  // current records and loses those that are gone. With none left there is no approval.
  const approved = items.filter((item) =>
    asked?.items.some((one) => lacCertificateKey(one) === lacCertificateKey(item)),
  );
  const approval = asked && approved.length > 0 ? { ...asked, items: approved } : null;
  // A manager's list has everyone's certificates; such a link is to the own one.
  const linked = items.find(({ id }) => id === context.teacher?.id) ?? items[0];
  // A certificate picked on the screen goes before the one the address links to. Only its key is
  // kept, so the preview follows changes to the item.
  const previewed =
    items.find((item) => lacCertificateKey(item) === chosen) ?? (filters.preview === '1' ? linked : null);

  const operation = useOperation(register.reload);
  /** What was said of another certificate. */
  const forget = () => operation.outcome && operation.clear();
  const [progress, setProgress] = useState('');

  function closePreview() {
    choose(null);
    set({ preview: '' });
  }

  function download(wanted: readonly LacItem[], format: 'jpeg' | 'pdf') {
    const from = register.data;
    if (!from || wanted.length === 0) return;
    void operation.run('download', async () => {
      // One item that cannot be downloaded stops them all, before any is prepared. Throwing inside
      // the operation makes the refusal fail like any other error there.
      if (wanted.some((item) => !item.can_download)) {
        throw new ShownError(
          'This certificate needs a complete teacher profile or an administrator approval before download.',
        );
      }
      try {
        const documents = wanted.map((item) => lacCertificateDocument(item, from));
        const { blob, filename } = await exportLacCertificates(documents, {
          format,
          progress: (current, total) => setProgress(`Preparing certificate ${current} of ${total}…`),
        });
        downloadFile(blob, filename);
        // Emptied only once the file is handed over, so after a failure the list is still there
        // for another try.
        list(noItems);
      } catch (failure) {
        throw exportFailure(failure, 'The certificate could not be prepared.');
      } finally {
        setProgress('');
      }
    });
  }

  async function approve({ enabled, items: approved }: Approval) {
    const event = register.data?.event;
    if (!event || approved.length === 0) return;
    const certificates = approved.map((item) => ({
      certificate_type: lacTypeOf(item),
      teacher_id: item.id,
      session_id: item.session_id ?? null,
    }));
    // The answer is the whole register, which replaces the loaded one. If saving fails, the return
    // below keeps the approval, the ticks and the preview as they were.
    const saved = await operation.run(
      'approve',
      async () => register.setData(await saveLacOverrides(event.id, { enabled, certificates })),
      'Admin override could not be saved.',
    );
    if (!saved) return;
    setApproval(null);
    selection.clear();
    closePreview();
  }

  function show(next: LacRegister) {
    register.setData(next);
    selection.clear();
    closePreview();
    const id = next.event?.id;
    // A planning write may answer with a different event, or with none. The address then has to
    // follow, since event_id decides what is loaded and which state counts.
    if (id !== register.data?.event?.id) set({ event_id: String(id ?? ''), preview: '' });
  }
  const planning = useLacPlanning(event_id, show, register.reload);

  return {
    planning,
    frame,
    register,
    filters,
    set,
    manages,
    shown,
    ready: shown.filter((item) => item.can_download),
    selection,
    operation,
    progress,
    previewed,
    preview(item: LacItem) {
      forget();
      choose(lacCertificateKey(item));
    },
    closePreview,
    listed,
    // The call inside reaches the state setter, because a method's name is not in scope in its own
    // body. An empty list closes without clearing the last outcome.
    list(wanted: readonly LacItem[]) {
      if (wanted.length > 0) forget();
      list(wanted);
    },
    download,
    approval,
    setApproval(wanted: Approval | null) {
      if (wanted) forget();
      setApproval(wanted);
    },
    approve,
    // useStateOf only hides the state of another event until something is set. Without clearing
    // here, going to another event and straight back could bring the old ticks and preview up
    // again.
    chooseEvent(id: string) {
      choose(null);
      selection.clear();
      set({ event_id: id, preview: '' });
    },
  };
}
