/*
 * Draws one person as a button with photo, name, role and subjects, and reports a click through
 * `onSelect`. The tone and the person decide the first colors. Once the photo has loaded, colors
 * taken from it may replace them, which redraws the card. The colors reach the stylesheet as
 * custom properties on the button. A hidden tip repeats the main texts for a reader who sees the
 * chart at a small scale.
 */
import { type CSSProperties, useId, useState } from 'react';
import type { ChartPerson } from '../chartRecords';
import { ChartPhoto } from './ChartPhoto';
import { gradeAndSection, officerFamilyLabel, subjectParts } from './chartTexts';
import { PositionIcon } from './PositionIcon';
import {
  type CardColors,
  type CardTone,
  isTeacherLike,
  personCardColors,
  photoAccentColors,
} from './personColors';
import './ChartPersonCard.css';

type Props = {
  person?: ChartPerson | null;
  tone?: CardTone;
  /** In place of the position. */
  subtitle?: string;
  onSelect?: (person: ChartPerson) => void;
  selected?: boolean;
};

/**
 * Goes by the first letter in either case, so `F` and `female` give the same sign. The label is
 * there because a bare symbol says little to a screen reader.
 */
function Sex({ of }: { of: string }) {
  const isFemale = /^f/i.test(of);
  return (
    <span className="person-card__sex" role="img" aria-label={isFemale ? 'Female' : 'Male'}>
      {isFemale ? '♀' : '♂'}
    </span>
  );
}

/** What the card says, in one place, for whoever points at it on a small scale. */
function CardTip({ person }: { person: ChartPerson }) {
  const subjects = (person.subjects ?? []).map((subject) => {
    const { name, terms } = subjectParts(subject);
    return [name, terms.join(', ')].filter(Boolean).join(' · ');
  });
  // Missing texts stay in the list as empty values and are filtered out when the lines are drawn.
  // The tip is hidden from screen readers, which get the card's own text as the description of the
  // button.
  const lines = [officerFamilyLabel(person.position), person.chart_meta, person.specialization, ...subjects];
  return (
    <span className="person-card__tip" aria-hidden>
      <strong>{person.name}</strong>
      {lines.filter(Boolean).map((line) => (
        <span key={line}>{line}</span>
      ))}
    </span>
  );
}

function PersonCard({
  person,
  tone,
  subtitle,
  onSelect,
  selected,
}: Props & { person: ChartPerson; tone: CardTone }) {
  // Null until the photo has loaded; a card whose photo never loads keeps the colors from
  // `personCardColors`.
  const [ofPhoto, setOfPhoto] = useState<CardColors | null>(null);
  // Teacher-like cards keep their set colors whatever the photo shows. The same flag guards the
  // load handler, so their photos aren't even examined.
  const takesPhotoColors = !isTeacherLike(person, tone);
  const colors = (takesPhotoColors && ofPhoto) || personCardColors(person, tone);
  // The cast is needed because `CSSProperties` doesn't know custom properties.
  const style = {
    '--organization-accent': colors.accent,
    '--organization-soft': colors.soft,
    '--organization-ink': colors.ink,
  } as CSSProperties;
  const isSubjectTeacher = tone === 'subject-teacher';
  // An empty subtitle counts as none and gives way to the position. The icon gets the subtitle or
  // the raw position, not this label.
  const role = subtitle || officerFamilyLabel(person.position);
  const sections = person.section_names || person.chart_meta_before;
  // A designation is shown just where it adds something: if position and designation both read
  // `Teacher I`, the text appears once. A person with a section gets no designation line, even
  // when `hide_section` keeps the section itself off the card.
  const showsDesignation =
    !isSubjectTeacher && !person.section_name && person.designation && person.designation !== person.position;
  const label = `View ${person.name ?? 'person'} details`;
  // `aria-label` replaces the button's content as its name, so without this link a screen reader
  // would miss the role, sections and subjects.
  const aboutId = useId();

  return (
    <button
      type="button"
      className={`person-card person-card--${tone} ${selected ? 'is-selected' : ''}`.trim()}
      style={style}
      aria-label={label}
      aria-describedby={aboutId}
      title={label}
      aria-current={selected || undefined}
      onClick={() => onSelect?.(person)}
    >
      <ChartPhoto
        person={person}
        className="chart-photo"
        iconFallback
        onImageLoad={({ currentTarget }) => {
          // Runs on load because the colors are taken from the image element, which has no picture
          // before that.
          if (takesPhotoColors) setOfPhoto(photoAccentColors(currentTarget));
        }}
      />
      <span className="person-card__text" id={aboutId}>
        <strong className="person-card__name">
          {person.sex && <Sex of={person.sex} />}
          {person.name}
        </strong>
        {person.specialization && <span>{person.specialization}</span>}
        {sections && <span>{sections}</span>}
        {!isSubjectTeacher && role && (
          <span className="person-card__role">
            <PositionIcon position={subtitle || (person.position ?? '')} /> {role}
          </span>
        )}
        {(person.subjects ?? []).map((subject) => {
          const { name, terms } = subjectParts(subject);
          return (
            <span key={name}>
              <b>{name}</b> {terms.join(' · ')}
            </span>
          );
        })}
        {person.chart_meta && <span>{person.chart_meta}</span>}
        {!person.hide_section && !person.chart_meta && person.section_name && (
          <span>{gradeAndSection(person)}</span>
        )}
        {showsDesignation && <span>{person.designation}</span>}
      </span>
      <span className="person-card__open">View details</span>
      <CardTip person={person} />
    </button>
  );
}

/** One person of an organization chart. */
export function ChartPersonCard({ person, tone = 'member', ...props }: Props) {
  // A vacant place gives nothing. The check sits outside `PersonCard` so that the hooks there run
  // only with a person and always in the same order.
  return person ? <PersonCard person={person} tone={tone} {...props} /> : null;
}
