/*
 * Checks how question markup is cleaned before it is shown, and how answers travel between its
 * form fields and a plain record of names and values. Most cleaning cases compare strings; others
 * let the page parse the cleaned string again and look at the elements that result. The last test
 * fills newly drawn fields from kept answers, collects them again and asks which slots count as
 * answered.
 */
import { expect, test } from 'vitest';
import { answeredQuestions, collectExamResponses, fillExamFields } from './examFields';
import { sanitizeQuestionHtml } from './sanitizeQuestionHtml';

const cleaned = (html: string) => sanitizeQuestionHtml(html);

test.each([
  ['a script', '<p>1<script>x()</script></p>', '<p>1</p>'],
  ['a form with all that is in it', '<form><input name="a"></form>2', '2'],
  ['an event', '<b onclick="x()" ONFOCUS="x()">3</b>', '<b>3</b>'],
  ['a hidden scheme', '<a href=" java\nscript:x()">4</a>', '<a>4</a>'],
  ['capitals', '<a href="JAVASCRIPT:x()">5</a>', '<a>5</a>'],
  ['a page as data', '<a href="data:text/html,x">6</a>', '<a>6</a>'],
  ['a link of a drawing', '<svg><a xlink:href="javascript:x()">7</a></svg>', '<svg><a>7</a></svg>'],
  [
    'a link that changes',
    '<svg><a><set attributeName="href" to="javascript:x()"></set></a></svg>',
    '<svg><a></a></svg>',
  ],
  ['a way out of the examination', '<a href="/docs" target="_blank">8</a>', '<a target="_blank">8</a>'],
  ['a letter to write', '<a href="mailto:help@school.example">9</a>', '<a>9</a>'],
  ['the marks of pasted text', '<p><!--StartFragment-->If x&lt;y<!--EndFragment--></p>', '<p>If x&lt;y</p>'],
  ['one of several pictures', '<img srcset="/a.png 1x, vbscript:x 2x">', '<img>'],
  [
    'the source text of a formula',
    '<math><semantics><mi>x</mi><annotation encoding="application/x-tex">x</annotation></semantics></math>',
    '<math><mi>x</mi></math>',
  ],
])('a question comes without %s', (_, html, expected) => {
  expect(cleaned(html)).toBe(expected);
});

// The picture stands behind an element whose content may be read as plain text in one parse and as
// markup in the next. Comparing strings would not show that, so the cleaned string is parsed a
// second time and searched for a live `onerror`.
test.each(['xmp', 'noembed', 'noframes'])('what <%s> hides does not run once the page reads it', (name) => {
  const sheet = document.createElement('div');
  sheet.innerHTML = cleaned(`<math><mtext><table><mglyph><${name}></math><img src onerror="0"></${name}>`);
  expect(sheet.querySelector('[onerror]')).toBeNull();
});

test.each([
  '<a href="/file.php/1/map.pdf">map</a>',
  '<img src="data:image/png;base64,AAAA" alt="graph">',
  '<img srcset="https://quillet.example/a.png 1x, /b.png 2x">',
  '<table><tbody><tr><td>½</td></tr></tbody></table>',
  '<math><mmultiscripts><mi>C</mi><mprescripts></mprescripts><none></none><mn>14</mn></mmultiscripts></math>',
])('%s stays', (html) => {
  expect(cleaned(html)).toBe(html);
});

// `-->` also ends an HTML comment, so removing comment marks must not cut into attribute values.
test('an answer with an arrow comes back whole', () => {
  document.body.innerHTML = cleaned('<input name="q4:3_answer" value="2 H2 + O2 --> 2 H2O">');
  expect(document.querySelector('input')?.value).toBe('2 H2 + O2 --> 2 H2O');
});

test('a field that the learning system hides can be written in', () => {
  // The field has to be in the document: `checkVisibility` is false for a detached element,
  // whatever its style.
  document.body.innerHTML = cleaned('<textarea name="q4:1_answer" style="display:none" hidden></textarea>');
  const field = document.querySelector('textarea');
  expect(field?.checkVisibility()).toBe(true);
  expect(field?.placeholder).toBe('Type your answer here');
});

test('answers are read from the fields, and find back into new ones', () => {
  const html = `
    <section data-slot="1"><input type="hidden" name="q4:1_:sequencecheck" value="1">
      <input type="radio" name="q4:1_answer" value="0"><input type="radio" name="q4:1_answer" value="1"></section>
    <section data-slot="2"><input type="hidden" name="q4:2_choice0" value="0">
      <input type="checkbox" name="q4:2_choice0" value="1" checked><input type="checkbox" name="q4:2_choice1" value="1"></section>
    <section data-slot="3"><select name="q4:3_sub0"><option value=""></option><option value="2">two</option></select></section>
    <section data-slot="4"><input name="q4:4_answer" value="as it came"><input name="q4:4_b" disabled></section>`;
  const draw = () => {
    const sheet = document.createElement('div');
    sheet.innerHTML = html;
    return sheet;
  };
  const kept = {
    'q4:1_:sequencecheck': '0',
    'q4:1_answer': '1',
    'q4:2_choice0': '0',
    'q4:2_choice1': '1',
    'q4:3_sub0': '2',
  };
  // Choice 0 is drawn ticked, but its kept '0' differs from the box's value '1', so filling
  // unticks it. Then only the hidden field before it speaks for that name.
  const sheet = draw();
  fillExamFields(sheet, kept);
  // The hidden sequence check keeps the new '1', not the kept '0'. Nothing was kept for slot 4, so
  // its text stays, and its disabled field is left out.
  expect(collectExamResponses(sheet)).toEqual({
    ...kept,
    'q4:1_:sequencecheck': '1',
    'q4:4_answer': 'as it came',
  });
  expect([...answeredQuestions(sheet)]).toEqual([1, 2, 3, 4]);
});
