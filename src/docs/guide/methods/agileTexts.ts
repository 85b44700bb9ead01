/**
 * Supplies the wording of a guide to Agile work as two constant lists of pairs, with no logic of
 * its own. In each pair the first string is a heading or a question and the second is the text
 * that belongs to it, so a reader of the lists goes by position and not by a key. The stages stand
 * in the order in which work passes through them, from 'Backlog' to 'Release', and moving a pair
 * changes the process that is told. With `as const` the pairs are read-only tuples of exact
 * strings: `agileCycleStages[0][0]` has the type 'Backlog', and a `push` doesn't compile.
 */
export const agileCycleStages = [
  [
    'Backlog',
    'Needs of policy, teachers, learners, devices and support are written down as work in order of priority.',
  ],
  [
    'Sprint plan',
    'A small outcome is chosen, with its acceptance criteria, owners, risks and release target.',
  ],
  [
    'Design',
    'Role scope, data contract, responsive workflow, privacy and offline behaviour are confirmed before the work begins.',
  ],
  [
    'Build',
    'The web client, the server’s API, the database, the Android shell and the network settings change together.',
  ],
  [
    'Verify',
    'Focused and regression tests run, permissions are reviewed, and the change is tried on real devices with the records of a demo school.',
  ],
  ['Review', 'School users see the increment, and it is compared with policy and with their real work.'],
  [
    'Release',
    'The production build and the signed Android app are published with their checksums and checked in use, and feedback on them is followed.',
  ],
] as const;

/**
 * Every question stands first and its answer second; a pair turned round would still compile,
 * because both are strings. Several answers state rules of the system, such as that a beadle
 * records their own attendance before marking the class, or that a parent sees only linked
 * learners. They are plain text, tied to no code that applies such a rule, so the compiler stays
 * silent when the two drift apart; whoever changes a rule has to change the sentence by hand. The
 * last two questions are answered with 'No.' first, so turning such a question round means
 * rewriting its answer as well.
 */
export const agileQuestions = [
  [
    'What is Agile in Nimbra?',
    'Small, usable and tested improvements that arrive again and again, instead of one large build at the end.',
  ],
  [
    'Why was Agile selected?',
    'Attendance rules, forms, role assignments, devices, connectivity and school workflows change while people work with the system. Short iterations answer them without reopening the whole design.',
  ],
  [
    'Why is it suited to Tavrel?',
    'Its many modules are connected, but each improvement can be limited to one role and workflow. It is reviewed with its users, tested against shared contracts and released on its own.',
  ],
  [
    'Who are the stakeholders?',
    'Learners, parents and guardians, beadles, teachers, advisers, registrars, librarians, custodians, health and guidance personnel, school heads, administrators and support operators.',
  ],
  [
    'What enters the backlog?',
    'Policy changes, defects, observations of users, accessibility needs, privacy risks, performance issues, data migrations, device behaviour and improvements of a workflow that can be measured.',
  ],
  [
    'How is work prioritized?',
    'Safety, privacy, legal compliance and data integrity come first, then school work that is blocked and the effect on learners. Frequency, dependencies, effort and the risk of the release decide the rest.',
  ],
  [
    'How long is a sprint?',
    'A short iteration that suits school operations, commonly one or two weeks. Urgent security and production defects take a faster path, and are tested all the same.',
  ],
  [
    'What is an acceptance criterion?',
    'A rule that must hold and can be observed. For example, a beadle cannot mark the class before recording their own attendance, and a parent sees only linked learners.',
  ],
  [
    'How does RBAC fit Agile?',
    'Before it is built, every story names its actors, the records that they may and may not see, the active work mode, the school scope and the actions that are audited.',
  ],
  [
    'How are privacy and security protected?',
    'They are acceptance criteria and release gates in every sprint. Least privilege, consent, geofencing, camera handling, audit trails, encrypted offline data and secure packaging are checked each time.',
  ],
  [
    'How are Morvad forms handled?',
    'The official form and its policy are fixed references for acceptance. Only the way in which the system fills them changes step by step.',
  ],
  [
    'How are database changes handled?',
    'Each change is reviewed for compatibility, recovery, retained history, authorization, indexes and its effect on older clients. The records come along, and the former database file is kept.',
  ],
  [
    'How are web and Android kept aligned?',
    'Both are built from the same client and tested with the same API contracts and version metadata. The Android app installs only a package whose signer and checksum match the published ones.',
  ],
  [
    'How is offline work addressed?',
    'As stories of its own: what is kept on the device, its encryption, timestamps, order and expiry, synchronization, conflicts, and what is removed at sign-out.',
  ],
  [
    'What is the Definition of Done?',
    'Code, tests, role checks, privacy review, responsive interface, documentation and production build are complete. So are the signed package, where there is one, the release metadata and the validation in use.',
  ],
  [
    'What feedback is used?',
    'Classroom observation, support reports, reviews with users, audit evidence, failed tests, performance measures, device behaviour and policy updates.',
  ],
  [
    'Does Agile mean no documentation?',
    'No. Flow, API, schema, privacy, release, test and operational documentation are kept current within the same increment.',
  ],
  [
    'Can a sprint bypass approval?',
    'No. Short delivery changes the cadence, not the authority. Privacy, policy, database, security, signed-build and production gates remain mandatory.',
  ],
] as const;
