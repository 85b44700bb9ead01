/*
 * Builds the documentation page from a fixed text that is turned into sections once, when the
 * module loads. The same sections feed the body and, by their headings, the topics handed to the
 * page frame. Only the lesson card depends on the session, so it is the one part decided at render
 * time.
 */
import { isAdministrator } from '@/app/access/roles';
import { useAuth } from '@/app/session/useAuth';
import { ArticlePage } from '../ArticlePage';
import { plainSections } from '../pageText';
import { TextSections } from '../TextSections';
import { DocumentationLessonCard } from './DocumentationLessonCard';
import { documentationText } from './documentationText';

/**
 * Derived outside the component because the text does not change between renders; every render
 * gets the same array.
 */
const sections = plainSections(documentationText);
/**
 * Read from the converted sections, not from the raw text, so the topics keep the wording and
 * order of the headings that TextSections receives.
 */
const topics = sections.map(([heading]) => heading);

/**
 * The lesson card needs both conditions: with embedded false even an administrator gets the text
 * alone, and with embedded true other users do too. The text sections themselves are the same for
 * everybody.
 */
export function DocumentationArticle({ embedded }: { embedded: boolean }) {
  const { user } = useAuth();
  return (
    <ArticlePage title={documentationText.title} lead={documentationText.intro} topics={topics}>
      {embedded && isAdministrator(user) && <DocumentationLessonCard />}
      <TextSections sections={sections} />
    </ArticlePage>
  );
}
