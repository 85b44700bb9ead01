import { OfOneYear } from '@/app/routes/OfOneYear';
import { BrigadaPage } from './BrigadaPage';
import { PtaPage } from './PtaPage';
import type { CommunityModule } from './records';
import './CommunityWorkspace.css';

/** The parents' association, or the campaigns that ready the school. */
export function CommunityWorkspace({ module }: { module: CommunityModule }) {
  return <OfOneYear>{module === 'pta' ? <PtaPage /> : <BrigadaPage />}</OfOneYear>;
}
