import { pictureData } from './styledPicture';

/** As fine as paper needs them. */
const pictureScale = 2;

/** What the page is made of but paper isn't. */
const unprinted = 'script, noscript, link, iframe, template, [data-print="hide"]';

/** A face in a file of its own could not be loaded from elsewhere; those of official papers stand in the rules. */
const isForeignFace = (rule: CSSRule) =>
  rule instanceof CSSFontFaceRule && !rule.style.getPropertyValue('src').includes('data:');

function rulesOf(page: Document): string {
  const sheets = [...page.styleSheets, ...page.adoptedStyleSheets].filter(({ disabled }) => !disabled);
  const rules = sheets.flatMap(({ cssRules }) => [...cssRules].filter((rule) => !isForeignFace(rule)));
  return rules.map(({ cssText }) => cssText).join('\n');
}

/** An attribute says how a field began; what stands in it now is known to the page alone. */
function writeValue(field: Element, copy: Element): void {
  if (field instanceof HTMLTextAreaElement) copy.textContent = field.value;
  else if (field instanceof HTMLOptionElement) copy.toggleAttribute('selected', field.selected);
  else if (field instanceof HTMLInputElement && field.type !== 'file') {
    copy.setAttribute('value', field.value);
    copy.toggleAttribute('checked', field.checked);
  }
}

/** The page as it stands now, as HTML that needs nothing from elsewhere. */
export function copyOfPage(page = document): string {
  const copy = page.documentElement.cloneNode(true) as HTMLElement;
  const copies = copy.querySelectorAll('*');
  for (const [index, element] of page.documentElement.querySelectorAll('*').entries()) {
    const its = copies[index];
    if (!its) continue;
    writeValue(element, its);
    if (element instanceof HTMLImageElement) {
      its.removeAttribute('srcset');
      its.removeAttribute('loading');
      its.setAttribute('src', pictureData(element, pictureScale));
    } else if (element instanceof HTMLCanvasElement) {
      const picture = page.createElement('img');
      for (const { name, value } of element.attributes) picture.setAttribute(name, value);
      picture.src = element.toDataURL();
      its.replaceWith(picture);
    }
  }
  for (const part of copy.querySelectorAll(`${unprinted}, style`)) part.remove();
  const style = page.createElement('style');
  style.textContent = rulesOf(page);
  copy.querySelector('head')?.append(style);
  return `<!doctype html>\n${copy.outerHTML}`;
}
