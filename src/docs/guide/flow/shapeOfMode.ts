import type { ModuleMode } from '../catalogue/projection';
import type { FlowShapeName } from './FlowBlock';

/** What is only read is a document, what a learner gives is an input. */
export const shapeOfMode: Record<ModuleMode, FlowShapeName> = {
  view: 'document',
  input: 'input',
  account: 'process',
  manage: 'process',
};
