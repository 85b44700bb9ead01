/*
 * Explains the choice of delivery method: why Waterfall alone falls short, its phases and limits,
 * a table comparing the methods, and the combination selected. The lists and table rows come from
 * deliveryTexts; this page adds their order, the numbering and the table columns. It keeps no
 * state.
 */
import { CircleCheck, Shield } from 'lucide-react';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { deliveryMethodTable, waterfallLimitations, waterfallPhases } from './deliveryTexts';
import { MethodHeading, MethodPanel } from './MethodPanel';
import './methods.css';

/**
 * One row of the table, derived from the data, so the type follows a change made there.
 */
type Method = (typeof deliveryMethodTable)[number];

/**
 * Rows are read by position: name, working, strength, limitation, use. A value inserted in the
 * middle of a row shifts those after it under the wrong label.
 */
const columns: RecordColumn<Method>[] = [
  { label: 'Method', cell: ([method]) => <strong>{method}</strong> },
  { label: 'How it works', cell: ([, works]) => works },
  { label: 'Strength', cell: ([, , strength]) => strength },
  { label: 'Limitation', cell: ([, , , limitation]) => limitation },
  { label: 'Nimbra use', cell: ([, , , , use]) => use },
];

/**
 * Phases, limitations and method names serve as keys, so none may occur twice in its list. Phases
 * are numbered from 1, one more than their index.
 */
export const DeliveryMethodsPage = () => (
  <div className="method-page">
    <MethodPanel
      tone="warning"
      icon={Shield}
      eyebrow="Method selection"
      title="Why pure Waterfall is limited for Tavrel"
    >
      Waterfall brings discipline to documentation and approval, but it assumes that requirements can be
      finished before anyone uses the system. Policy, roles, records, devices and connected modules keep
      showing new needs, so the system combines formal controls with iterative delivery.
    </MethodPanel>
    <ol className="waterfall-phases" aria-label="Waterfall sequence">
      {waterfallPhases.map((phase, index) => (
        <li key={phase}>
          <span>{index + 1}</span> {phase}
        </li>
      ))}
    </ol>
    <section>
      <MethodHeading eyebrow="Compared with Agile" title="Waterfall limitations in this system" />
      <ul className="waterfall-limitations">
        {waterfallLimitations.map((limitation) => (
          <li key={limitation}>{limitation}</li>
        ))}
      </ul>
    </section>
    <section>
      <MethodHeading eyebrow="Available approaches" title="Methods considered for Nimbra" />
      <RecordTable<Method>
        className="delivery-methods"
        columns={columns}
        rows={deliveryMethodTable}
        keyOf={([method]) => method}
      />
    </section>
    <MethodPanel icon={CircleCheck} title="Selected combination">
      Planned features arrive in Scrum-style increments, and operational work flows through Kanban. High-risk
      changes get a Spiral analysis, official calculations and forms the traceability of the V-Model, and
      DevSecOps release gates apply throughout. Waterfall documents and approvals remain where the governing
      requirement is fixed.
    </MethodPanel>
  </div>
);
