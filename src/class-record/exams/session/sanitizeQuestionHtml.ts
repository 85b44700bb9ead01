import { parseUrl } from '@/app/config/addresses';
import { previewOfLink } from '@/app/documents/documentPreview';

const removedElements =
  'script, style, link, meta, base, iframe, frame, object, embed, form, button, noscript';
/** They could put another address into a link that has passed. */
const linkAnimations = 'animate, set, animateMotion, animateTransform';
const linkAttributes = new Set([
  'href',
  'xlink:href',
  'src',
  'srcset',
  'data',
  'action',
  'formaction',
  'poster',
  'background',
  'cite',
  'longdesc',
  'ping',
]);
const allowedSchemes = ['http:', 'https:', 'mailto:'];

function isAllowedAddress(address: string): boolean {
  // Read as the browser reads it: without the line breaks and blanks that could hide a scheme.
  const url = parseUrl(address, 'https://relative.example');
  if (!url) return false;
  const { protocol, pathname } = url;
  return allowedSchemes.includes(protocol) || (protocol === 'data:' && /^image\//i.test(pathname));
}

function isAllowedAttribute({ name, value }: Attr): boolean {
  const attribute = name.toLowerCase();
  if (attribute.startsWith('on')) return false;
  if (!linkAttributes.has(attribute)) return true;
  const addresses = attribute === 'srcset' ? value.split(/\s+(?:[\d.]+[wx]\s*)?,?\s*/) : [value];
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

/** A question as the learning system renders it, without what could run, lead astray or send by itself. */
export function sanitizeQuestionHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(html ?? '', 'text/html');
  for (const element of body.querySelectorAll(removedElements)) element.remove();
  for (const element of body.querySelectorAll(linkAnimations)) {
    if (/href|src/i.test(element.getAttribute('attributeName') ?? '')) element.remove();
  }
  for (const element of body.querySelectorAll('*')) {
    for (const attribute of [...element.attributes]) {
      if (!isAllowedAttribute(attribute)) element.removeAttributeNode(attribute);
    }
  }
  for (const link of body.querySelectorAll('a, area')) closeWayOut(link);
  for (const field of body.querySelectorAll('textarea')) showTextarea(field);
  return body.innerHTML;
}
