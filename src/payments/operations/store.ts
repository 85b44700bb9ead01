import { createContext, useContext } from 'react';
import { createStore, type Store, useStored } from '@/app/store';
import type { Message } from '@/app/ui/MessageModal';
import type { PaymentCollection, PaymentsWorkspace, ReceiptClaim, Remittance } from '../records';
import { type AllocationChoice, emptyLine, noAllocation, type ReceiptLine } from '../rules/breakdown';
import type { Metric, PayerStatus } from '../rules/coverage';
import { emptyNotice, type NoticeForm } from '../rules/noticeForm';

/** What stands over the page. Records are named by their ids, so that a dialog shows them as they are by now. */
export type OpenDialog =
  | { kind: 'create' | 'claim' | 'allocate' | 'collectors' | 'remit' | 'evidence' }
  | { kind: 'metric'; metric: Metric }
  | { kind: 'edit' | 'archive' | 'details'; notice: number }
  | { kind: 'collect'; notice: number; learner?: number }
  | { kind: 'receipt' | 'correct' | 'archive-payment'; notice: number; payment: PaymentCollection }
  | { kind: 'distribute'; claim: number };

/** A receipt claim, or cash that is shared out; what was typed stays while the page is open. */
export type ReceiptForm = {
  lines: ReceiptLine[];
  /** The choice for which the lines were suggested; empty for lines entered by hand. */
  linesFor: string;
  receiptNumber: string;
  date: string;
  method: string;
  image: File | null;
  remarks: string;
};

/** Whom the list behind a figure shows; the search stays from one figure to the next. */
export type PayerFilters = { search: string; status: PayerStatus | '' };

export type ServerFilters = { grade: string; section: string };

export type PaymentsState = {
  schoolYearId?: number;
  serverFilters: ServerFilters;
  workspace: PaymentsWorkspace | null;
  claims: ReceiptClaim[];
  remittances: Remittance[];
  loading: boolean;
  /** Nobody has asked for other lists than were shown. */
  isUnasked: boolean;
  loadError: string;
  /** All of it is from the last visit. */
  outdated: boolean;
  /** Lists that couldn't be loaded anew: what is shown of them may be old. */
  staleLists: string[];
  dialog: OpenDialog | null;
  payerFilters: PayerFilters;
  /** The write that is under way. */
  busy: string | null;
  /** Why the last write was refused; it stands in the open dialog. */
  problem: string;
  /** What the server said of the fields then, by their names. */
  refused: Record<string, string>;
  /** What a colleague has saved in the fields of the open dialog: whoever saves again has seen it. */
  theirs: Record<string, unknown>;
  message: Message | null;
  noticeForm: NoticeForm;
  receiptForm: ReceiptForm;
  allocation: AllocationChoice;
};

export const emptyReceiptForm = (today: string): ReceiptForm => ({
  lines: [emptyLine],
  linesFor: '',
  receiptNumber: '',
  date: today,
  method: 'cash',
  image: null,
  remarks: '',
});

export type PaymentsStore = Store<PaymentsState>;

export type LastPayments = Pick<PaymentsState, 'workspace' | 'claims' | 'remittances'>;

export const createPaymentsStore = (today: string, last?: LastPayments): PaymentsStore =>
  createStore<PaymentsState>({
    serverFilters: { grade: '', section: '' },
    workspace: null,
    claims: [],
    remittances: [],
    loading: true,
    isUnasked: false,
    loadError: '',
    outdated: last !== undefined,
    staleLists: [],
    dialog: null,
    payerFilters: { search: '', status: '' },
    busy: null,
    problem: '',
    refused: {},
    theirs: {},
    message: null,
    noticeForm: emptyNotice,
    receiptForm: emptyReceiptForm(today),
    allocation: noAllocation,
    ...last,
  });

export const change = (store: PaymentsStore, changes: Partial<PaymentsState>) =>
  store.set({ ...store.get(), ...changes });

/** What was wrong with the former dialog doesn't concern the next one. */
export const openDialog = (store: PaymentsStore, dialog: OpenDialog | null) =>
  change(store, { dialog, problem: '', refused: {}, theirs: {} });

export const PaymentsContext = createContext<PaymentsStore | null>(null);

export function usePaymentsStore(): PaymentsStore {
  const store = useContext(PaymentsContext);
  if (!store) throw new Error('Payments are shown outside of their page.');
  return store;
}

/** One part of the state; the component is drawn again when that part changes. */
export function usePayments<Part>(select: (state: PaymentsState) => Part): Part {
  return useStored(usePaymentsStore(), select);
}

/** What the dialogs read once the page has its data. */
export function useLoadedWorkspace(): PaymentsWorkspace {
  const workspace = usePayments((state) => state.workspace);
  if (!workspace) throw new Error('A payments dialog was opened before the data was there.');
  return workspace;
}
