/*
 * Lays out a program as an official paper: letterhead, title, the teacher's profile where there is
 * one, the timetable and the signatures. The timetable is not rendered from the entries again but
 * cloned from the element passed in, so the paper shows the same layout as that element. A class
 * and a teacher program share this frame and differ in title, names and signatories.
 */
import { useLayoutEffect, useRef } from 'react';
import { buildConfig } from '@/app/config/config';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import { officialLetterhead } from '@/papers/letterhead';
import { Signature, Signatures } from '@/papers/pieces';
import type { TeacherProgram } from '../programApi';
import { teacherCredentialText } from '../teacherCredentials';
import type { ProgramSheetRecord } from './programSheets';
import './ProgramPaper.css';

type Props = {
  sheet: ProgramSheetRecord;
  /** As it stands on the page, in the layout that was chosen there. */
  timetable: Element | null;
  term: number;
  schoolYear: string;
  schoolName: string;
};

/** A program as it is signed and put up. */
export function ProgramPaper({ sheet, timetable, term, schoolYear, schoolName }: Props) {
  const isClass = sheet.view === 'class';
  // Only a null or absent signatory falls back to the configured one.
  const signatory = sheet.program.signatory ?? buildConfig.programApprovingSignatory;
  // A class section's own school wins. A teacher program, or a section whose school has no name,
  // uses the name passed in.
  const school = (isClass && sheet.program.section.school?.name) || schoolName;
  // Null for a class, which leaves out the profile below.
  const teacher = isClass ? null : sheet.program.teacher;
  return (
    <article className="paper program-paper">
      {officialLetterhead(school.toUpperCase())}
      <header className="program-paper__title">
        {isClass && (
          <p>{[sheet.program.section.grade?.name, sheet.name || 'SECTION'].filter(Boolean).join(' — ')}</p>
        )}
        <h1>{isClass ? 'CLASS PROGRAM' : 'TEACHER’S PROGRAM'}</h1>
        {!isClass && <p>{sheet.name}</p>}
        <p>
          Term {term} | SY {schoolYear}
        </p>
      </header>
      {teacher && <TeacherProfile teacher={teacher} name={sheet.name} />}
      <CopyOf element={timetable} />
      <Signatures>
        <Signature
          label="Prepared by:"
          name={isClass ? sheet.program.section.adviser?.name || 'TBA' : teacher}
          position={isClass ? 'Class Adviser' : teacher?.position || 'Teacher'}
        />
        <div>
          {signatory.signature && <img src={signatory.signature} alt="" />}
          <Signature
            label="Approved by:"
            name={signatory.name}
            position={signatory.position || 'Principal II'}
          />
        </div>
      </Signatures>
    </article>
  );
}

function TeacherProfile({ teacher, name }: { teacher: TeacherProgram['teacher']; name: string }) {
  // A third element marks a row as optional. An optional row without a value is dropped, while the
  // others stay and show a dash, so an empty Master's disappears but an empty Position reads "—".
  const rows = [
    ['Name:', name],
    ['Position:', teacher.position],
    ['Employment Status:', teacher.appointment_status],
    ['Undergraduate:', teacherCredentialText(teacher, 'undergraduate')],
    ['Master’s:', teacherCredentialText(teacher, 'masters'), 'optional'],
    ['Doctorate:', teacherCredentialText(teacher, 'doctorate'), 'optional'],
    ['Vocational:', teacher.vocational_training],
    ['National Certificates:', teacher.national_certificates],
  ].filter(([, value, isOptional]) => value || !isOptional);
  // Only an explicit false marks the photo as not ready; an absent flag counts as ready.
  return (
    <section className="program-paper__teacher">
      <PersonPhoto
        type="teacher"
        personId={teacher.id}
        ready={teacher.profile_photo_ready !== false}
        name={name}
        className="program-paper__photo"
        iconFallback
      />
      <dl>
        {rows.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value || '—'}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

/**
 * React renders this div without children, so its content can be replaced by hand without React
 * undoing it.
 */
function CopyOf({ element }: { element: Element | null }) {
  const place = useRef<HTMLDivElement>(null);
  // A layout effect fills the div before the browser paints, so the paper is not painted with an
  // empty timetable first. The clone matters: a DOM node has only one parent, and inserting the
  // element itself would take it off the page. A null element changes nothing.
  useLayoutEffect(() => {
    if (element) place.current?.replaceChildren(element.cloneNode(true));
  }, [element]);
  return <div ref={place} className="program-paper__timetable" />;
}
