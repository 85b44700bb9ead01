/*
 * Holds the whole text of the About page, release notes and lasting sections in one list. Two
 * readers divide it by heading: changelogOf collects the release notes by version, and
 * plainSections keeps what is left for the running text. Neither sorts by number, so the three
 * release lists must be spread from newest to oldest, with new notes at the top of the latest
 * list. Headings also serve as React keys and must stay unique, even for two notes of one version.
 */
import type { PublicPageText } from '../pageText';
import { earlyReleases2_15 } from './releases/early2_15';
import { latestReleases } from './releases/latest';
import { releasesUpTo2_14 } from './releases/upTo2_14';

/**
 * The start of a heading decides where its text appears. 'Patch update · 2.14.6 · Monthly movement
 * in SF4' goes into the changelog under 2.14.6, while 'Feature update · 2.15.122 · …' stays among
 * the text sections despite its number.
 */
export const aboutText: PublicPageText = {
  title: 'About Nimbra School Records',
  intro:
    'Nimbra School Records is a web and Android workspace over a REST API for assessment, attendance, learner support, class payments, library circulation, school assets and inventory, the PTA, role-scoped family trees, learner health, Brigada Eskwela and official school forms, connected to the school’s existing information system.',
  sections: [
    ...latestReleases,
    ...earlyReleases2_15,
    ...releasesUpTo2_14,
    [
      'Mobile refinement · term views, records, schedules, and family links',
      'On a phone, the terms of a class record, lists of people, weekly schedules and family trees have a layout of their own. Tables become cards, filters fold away, and the buttons that are needed most stay within reach of a thumb.',
    ],
    [
      'Purpose',
      'Each person at school finds here what their task needs. Learners see their classes, attendance and grades; parents follow their children; teachers and advisers keep their classes; the nurse, guidance, the library and the offices do their own work; and school heads see how the school is doing. A record is entered once, where it arises, and every form and report takes it from there.',
    ],
    [
      'Connected and offline work',
      'The workspace goes on when the connection is gone. The Android app keeps an encrypted workspace for the account that is signed in, with the records that are needed in class, and a browser does the same. What you enter waits on the device and reaches the school once, as soon as the connection is back. If a colleague has entered something newer meanwhile, the newer entry stays.',
    ],
    [
      'Governance',
      'Every record belongs to a school, a school year and a section, and is shown by what a person has to do with it: as the learner, as family, as the teacher of that class, or in an office that answers for it. Each change names the person who made it and the time, and school heads can look it up in the audit log.',
    ],
    [
      'Institutional marks',
      'The seals of the school and the division are shown as they were supplied, to say whom this installation serves. The mark of Nimbra is the product’s own. It does not mean that the department or the National Privacy Commission has endorsed the product.',
    ],
  ],
};
