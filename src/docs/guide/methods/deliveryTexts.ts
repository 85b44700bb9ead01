/**
 * Supplies the wording for a comparison of delivery methods: the phases of Waterfall, its limits,
 * and a table that sets it beside other methods. The phases are in working order, which the first
 * limitation relies on when it speaks of going back to a closed phase. The two lists of strings
 * have no `as const`, so their type is `string[]` and an importer could change them for everyone;
 * the table is read-only for the compiler.
 */
export const waterfallPhases = [
  'Requirements',
  'Design',
  'Implementation',
  'Verification',
  'Deployment',
  'Maintenance',
];

/**
 * Each entry is a whole sentence that stands by itself, so one can be added, dropped or moved
 * without touching the others.
 */
export const waterfallLimitations = [
  'Behaviour that is discovered in classroom use sends the project back to a phase that was closed.',
  'Users see working software late, so errors of usability last longer.',
  'A change to attendance, programs, reports or school scope reaches many modules before they are tested together.',
  'Android permissions, alarms, cameras, location, offline synchronization and networks need feedback from real devices, again and again.',
  'New guidance of the department and findings about privacy cannot wait for the next full cycle.',
  'Large releases raise the risks of migration, regression, training, rollback and support.',
];

/**
 * A row has five cells, told apart by position alone: the name, how the method works, its
 * strength, its limit, and its use in this system. In the row of 'Scrum', cell 3 is the overhead
 * of its ceremonies and cell 4 calls it the primary framework. Nothing here checks the length of a
 * row, since `as const` takes each as it is written, so a new row needs all five cells in the same
 * order.
 */
export const deliveryMethodTable = [
  [
    'Waterfall',
    'Phases follow each other, from requirements to deployment.',
    'Clear documentation and approval of each phase, where requirements are stable.',
    'Feedback and policy changes arrive late, and connected defects are costly once a phase is closed.',
    'Its documents serve fixed forms, procurement and formal approvals. It is never the only method.',
  ],
  [
    'Scrum',
    'A backlog in order of priority is worked off in time-boxed sprints.',
    'Product focus, regular reviews, ownership and measurable increments.',
    'Its ceremonies are overhead for a very small team or patch.',
    'The primary framework for the development of features.',
  ],
  [
    'Kanban',
    'Work is pulled continuously through visible states.',
    'Suits support, defects, small enhancements and the visibility of releases.',
    'Without limits and priorities, urgent work displaces strategic improvements.',
    'Operations and maintenance, beside the sprints.',
  ],
  [
    'Spiral',
    'Repeated prototypes are driven by the analysis of risks.',
    'Suits camera, biometric, offline, migration and security work of high risk.',
    'The analysis is costly for ordinary screens and reports.',
    'Selected changes that are risky technically or legally.',
  ],
  [
    'V-Model',
    'Each stage of planning has a matching stage of tests.',
    'Calculations, reports and compliance criteria can be traced.',
    'It is rigid while workflows are still being discovered.',
    'Its discipline of verification, inside Agile stories.',
  ],
  [
    'RAD / Prototyping',
    'Interfaces are prototyped quickly and reviewed with users.',
    'Dense school workflows become clear before they are implemented in depth.',
    'A prototype can be taken for secure software that is ready for production.',
    'The discovery of interactions; then a rebuild against real contracts and gates.',
  ],
  [
    'DevSecOps',
    'Build, tests, security checks, release and monitoring are automated.',
    'Releases can be repeated, and security is checked continuously.',
    'The automation needs upkeep and cannot replace judgement on policy.',
    'The foundation of delivery and operations.',
  ],
  [
    'Hybrid',
    'Agile delivery is combined with selected formal controls.',
    'Fast feedback, with evidence of compliance, signed releases and approvals.',
    'It must say plainly which controls are mandatory.',
    'The best overall fit for the system.',
  ],
] as const;
