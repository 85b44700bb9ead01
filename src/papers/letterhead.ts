/*
 * Builds the letterhead as an HTML string for papers that are written as markup. Department,
 * region, division and school name pass through `escapeHtmlText`, so "A & B" arrives as "A &amp;
 * B". A null school name leaves the heading empty, because the default only replaces undefined.
 */
import { assetUrl } from '@/app/config/addresses';
import { buildConfig } from '@/app/config/config';
import { escapeHtmlText } from './escapeHtml';

/**
 * Both arguments enter the markup unescaped, so they must stay fixed texts without quotes or angle
 * brackets.
 */
const seal = (file: string, name: string) => `<img src="${assetUrl(file)}" alt="${name}">`;

/** The heading of every official paper, between the seals of the division and the school. */
export function officialLetterhead(schoolName: string | null = 'School'): string {
  const { department, region, division } = buildConfig.letterhead;
  return `<header class="official-header">
${seal('division-seal.jpg', 'Schools Division seal')}
<div>
<p class="official-country">Republic of the Philippines</p>
<p class="official-department">${escapeHtmlText(department)}</p>
<p class="official-region">${escapeHtmlText(region)}</p>
<p class="official-division">${escapeHtmlText(division)}</p>
<h1>${escapeHtmlText(schoolName)}</h1>
</div>
${seal('school-seal.png', 'School seal')}
</header>`;
}
