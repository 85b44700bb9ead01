/*
 * Presents one officer in a read-only dialog: photo, name and office, followed by a list of facts.
 * The list is built in display order from the officer's record, with optional facts added at the
 * end, and nothing is loaded or changed here.
 */
import { FactList } from '@/app/ui/FactList';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import { codeWords } from '@/directory/recordRules';
import type { PtaOfficer } from './records';

/** What everyone may know of an officer. */
export function OfficerProfile({ officer, onClose }: { officer: PtaOfficer; onClose: () => void }) {
  const { type, position, name, learner, seat_key, teacher_id, parent_id } = officer;
  // Any candidate type other than teacher, even a missing one, is described as a parent or
  // guardian. The scope prefers the joined section names, then the single name, and reads as
  // school-wide when both are empty.
  const facts: [string, string][] = [
    ['Association', type.toUpperCase()],
    ['Office', codeWords(position)],
    [
      'Constituency',
      officer.candidate_type === 'teacher' ? 'Faculty representative' : 'Parent / guardian representative',
    ],
    ['Scope', officer.section_names || officer.section_name || 'School-wide'],
  ];
  // Added only when present, so an officer without a learner or an official seat gets no blank
  // entries in the list.
  if (learner) facts.push(['School connection', learner]);
  if (seat_key) facts.push(['Official seat', codeWords(seat_key)]);
  return (
    <ModalDialog
      open
      eyebrow="Public PTA officer profile"
      title={name || 'PTA officer'}
      onClose={onClose}
      footer={<CloseButton>Close</CloseButton>}
    >
      <div className="pta-profile">
        <PersonPhoto
          type={officer.person_type}
          personId={teacher_id}
          parentId={parent_id}
          ready={officer.profile_photo_ready}
          name={name}
        />
        <p>
          <strong>{name}</strong>
          <br />
          {type.toUpperCase()} · {codeWords(position)}
        </p>
      </div>
      <FactList className="pta-facts" facts={facts} />
      <Notice>
        This public governance profile shows only the officer’s role and school connection. Private contact
        and household details remain protected.
      </Notice>
    </ModalDialog>
  );
}
