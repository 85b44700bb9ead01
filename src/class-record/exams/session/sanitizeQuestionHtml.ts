import DOMPurify from 'dompurify';
import { parseUrl } from '@/app/config/addresses';
import { previewOfLink } from '@/app/documents/documentPreview';

/** With all that is in them. The annotation of a formula is its source text, which browsers don't show. */
const removedElements =
  'script, style, link, meta, base, iframe, frame, object, embed, form, button, noscript, annotation'.split(
    ', ',
  );
const linkAttributes = ['href', 'xlink:href', 'src', 'srcset', 'poster', 'background', 'cite'];
const allowedSchemes = ['http:', 'https:', 'mailto:'];

function isAllowedAddress(address: string): boolean {
  // Read as the browser reads it: without the line breaks and blanks that could hide a scheme.
  const url = parseUrl(address, 'https://relative.example');
  if (!url) return false;
  const { protocol, pathname } = url;
  return allowedSchemes.includes(protocol) || (protocol === 'data:' && /^image\//i.test(pathname));
}

function isAllowedAttribute(name: string, value: string): boolean {
  if (!linkAttributes.includes(name)) return true;
  const addresses = name === 'srcset' ? value.split(/\s+(?:[\d.]+[wx]\s*)?,?\s*/) : [value];
  return addresses.every(isAllowedAddress);
}

/** Whoever leaves the page has handed in the examination: a document opens over it, any other link is a text. */
function closeWayOut(link: Element): void {
  const href = link.getAttribute('href') ?? '';
  const opensHere =
    link instanceof HTMLAnchorElement && previewOfLink({ href, marks: link.dataset }, window.location.href);
  if (opensHere) return;
  for (const attribute of ['href', 'xlink:href']) link.removeAttribute(attribute);
}

/** The learning system hides the plain field behind an editor of its own, which doesn't run here. */
function showTextarea(field: HTMLTextAreaElement): void {
  for (const attribute of ['hidden', 'aria-hidden', 'style']) field.removeAttribute(attribute);
  field.className = 'native-exam-textarea';
  if (!field.placeholder) field.placeholder = 'Type your answer here';
}

// Pasted text brings comments, and DOMPurify drops a sentence such as "If x < y" that stands beside one.
DOMPurify.addHook('beforeSanitizeElements', (node) => {
  for (const child of [...node.childNodes]) if (child instanceof Comment) child.remove();
});

/** An answer may hold an arrow such as "-->", with which DOMPurify would drop it. */
const answers = new WeakMap<Element, string>();

DOMPurify.addHook('uponSanitizeAttribute', (element, attribute) => {
  const { attrName, attrValue } = attribute;
  if (attrName === 'value' && element instanceof HTMLInputElement) answers.set(element, attrValue);
  attribute.keepAttr = isAllowedAttribute(attrName, attrValue);
});
DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  const answer = answers.get(element);
  if (answer !== undefined) element.setAttribute('value', answer);
  if (element.matches('a, area')) closeWayOut(element);
  if (element instanceof HTMLTextAreaElement) showTextarea(element);
});

/** A question as the learning system renders it, without what could run, lead astray or send by itself. */
export function sanitizeQuestionHtml(html: string): string {
  return DOMPurify.sanitize(html ?? '', {
    FORBID_TAGS: removedElements,
    ADD_FORBID_CONTENTS: removedElements,
    ADD_ATTR: ['target'],
    // Where the formula of an isotope has no number.
    ADD_TAGS: ['none'],
  });
}
