import '@/papers/gradeBands.css';

/** The rules for grades together with the colours that they name. The server has no use for those. */
export * from './gradeRules';
