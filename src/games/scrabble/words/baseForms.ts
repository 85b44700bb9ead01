type Form = { base: string; wordClasses: string[] };

/** How English changes a word, the likeliest way first. */
const endings: [ending: string, base: string, wordClasses: string[]][] = [
  ['ies', 'y', ['noun', 'verb']],
  ['ves', 'f', ['noun']],
  ['s', '', ['noun', 'verb']],
  ['es', '', ['noun', 'verb']],
  ['men', 'man', ['noun']],
  ['ied', 'y', ['verb']],
  ['ed', '', ['verb']],
  ['ed', 'e', ['verb']],
  ['ing', '', ['verb']],
  ['ing', 'e', ['verb']],
  ['ier', 'y', ['adjective']],
  ['er', '', ['adjective']],
  ['er', 'e', ['adjective']],
  ['iest', 'y', ['adjective']],
  ['est', '', ['adjective']],
  ['est', 'e', ['adjective']],
];

const doubled = /([b-df-hj-np-tv-z])\1$/;

/** The words that this one may be a form of: a dictionary lists "run", not "runs" and "running". */
export const baseForms = (word: string): Form[] =>
  endings.flatMap(([ending, replacement, wordClasses]) => {
    if (!word.endsWith(ending)) return [];
    const stem = word.slice(0, -ending.length);
    const bases = [stem + replacement];
    if (replacement === '' && ending !== 's' && doubled.test(stem)) bases.push(stem.slice(0, -1));
    return bases.filter((base) => base.length > 1).map((base) => ({ base, wordClasses }));
  });
