/*
 * Lays out the privacy notice as an article, with the headings of its sections as the topics.
 */
import { ArticlePage } from '../ArticlePage';
import { plainSections } from '../pageText';
import { TextSections } from '../TextSections';
import { privacyText } from './privacyText';

/**
 * The text is constant, so it is filtered once when the module loads, not at each render. The
 * topics below are taken from this filtered list, which keeps them in step with the sections
 * shown.
 */
const sections = plainSections(privacyText);
const topics = sections.map(([heading]) => heading);

export function PrivacyArticle() {
  return (
    <ArticlePage title={privacyText.title} lead={privacyText.intro} topics={topics}>
      <TextSections sections={sections} />
    </ArticlePage>
  );
}
