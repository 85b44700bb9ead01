/*
 * Puts together the legal page: a privacy card for the current user, the standards, the grouped
 * references and a closing note. The topics are computed once from the same grouped list that
 * ReferenceGroups renders, so a new group appears in both places by itself.
 */
import { useAuth } from '@/app/session/useAuth';
import { ArticlePage } from '../ArticlePage';
import { anchorOf } from '../anchorOf';
import { StandardsReferences } from '../StandardsReferences';
import { groupedLegalReferences } from './legalReferences';
import { PrivacyContextSection } from './PrivacyContextSection';
import { ReferenceGroups } from './ReferenceGroups';

/**
 * Used as topic, as heading and, through anchorOf, as the section's id
 * "implementation-and-accountability-note". One constant keeps the three from drifting apart when
 * the wording changes.
 */
const closing = 'Implementation and accountability note';
/**
 * The closing note comes last because its section stands below the groups on the page.
 */
const topics = [...groupedLegalReferences.map(([name]) => name), closing];

/**
 * The user is only passed on to the privacy card; the references and the note are the same for
 * every reader. The closing section has tabIndex -1 so that it can take focus when a link leads to
 * it, without becoming a stop for the Tab key.
 */
export function LegalArticle() {
  const { user } = useAuth();
  return (
    <ArticlePage
      eyebrow="Official references"
      title="Morvad Orders and Legal Framework"
      lead="Nimbra supports classroom assessment and school administration; controlling laws, issuances, official templates, and authorized school policy always prevail."
      topics={topics}
    >
      <PrivacyContextSection user={user} />
      <StandardsReferences />
      <ReferenceGroups />
      <section id={anchorOf(closing)} tabIndex={-1}>
        <h2>{closing}</h2>
        <p>
          Software calculations, grade-release choices, learner-support routing, attendance decisions, and
          collections must be used only by authorized roles and validated against current policy. This
          operational reference is not legal advice.
        </p>
      </section>
    </ArticlePage>
  );
}
