/*
 * Puts the About page together from one text: plainSections leaves out the release notes for
 * TextSections, while Changelog picks them from aboutText itself.
 */
import { ArticlePage } from '../ArticlePage';
import { plainSections } from '../pageText';
import { StandardsReferences } from '../StandardsReferences';
import { TextSections } from '../TextSections';
import { aboutText } from './aboutText';
import { Changelog } from './Changelog';
import { SealRow } from './SealRow';

const sections = plainSections(aboutText);
/**
 * Same order as on the page, where the changelog stands before the text sections.
 */
const topics = ['Changelog', ...sections.map(([heading]) => heading)];

export function AboutArticle() {
  return (
    <ArticlePage title={aboutText.title} lead={aboutText.intro} topics={topics}>
      <StandardsReferences />
      <Changelog />
      <TextSections sections={sections} />
      <SealRow />
    </ArticlePage>
  );
}
