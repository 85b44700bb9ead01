/*
 * Lays out the administrators' guide as a header, a tab bar and one view at a time. The tab bar
 * sets the key of the current view, and the matching component is rendered in its place. The
 * flowchart is controlled from here: it receives its walk and zoom and reports changes back
 * through setters.
 */
import { ArrowLeft, GitBranch, Layers, Repeat, Shield } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { PageHeader } from '@/app/ui/PageHeader';
import { Tabs } from '@/app/ui/Tabs';
import { FlowExplorer } from './flow/FlowExplorer';
import type { Walk } from './flow/walk';
import { AgileMethodPage } from './methods/AgileMethodPage';
import { DeliveryMethodsPage } from './methods/DeliveryMethodsPage';
import './SystemFlowPage.css';

/**
 * The as const keeps the keys as literal types, from which the view state takes its union; a new
 * entry here also needs its own render line below.
 */
const views = [
  { key: 'flow', label: 'RBAC flowchart', icon: GitBranch },
  { key: 'agile', label: 'Agile in Nimbra', icon: Repeat },
  { key: 'methods', label: 'Waterfall & other methods', icon: Layers },
] as const;

/** The guide for administrators: the system as each role finds it, and how it is developed. */
export function SystemFlowPage() {
  const [view, setView] = useState<(typeof views)[number]['key']>('flow');
  // Walk and zoom live here because FlowExplorer unmounts when another tab is chosen; kept inside
  // it, the reader's path would be lost.
  const [walk, setWalk] = useState<Walk>({});
  const [zoom, setZoom] = useState(100);
  return (
    <div className="system-flow">
      <PageHeader
        eyebrow={
          <>
            <Shield size={14} aria-hidden /> Administrator documentation
          </>
        }
        title="Tavrel system design and delivery"
        about="Explore the role-based system flow, then study why Agile and controlled delivery fit every connected Nimbra function."
        actions={
          <Link className="button button--secondary button--md" to="/documentation">
            <ArrowLeft size={17} aria-hidden />
            Documentation
          </Link>
        }
      />
      <Tabs label="System documentation views" items={views} value={view} onChange={setView} />
      {view === 'flow' && <FlowExplorer walk={walk} zoom={zoom} onWalk={setWalk} onZoom={setZoom} />}
      {view === 'agile' && <AgileMethodPage />}
      {view === 'methods' && <DeliveryMethodsPage />}
    </div>
  );
}
