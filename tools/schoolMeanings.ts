/** Which senses of a word a school shows its learners. They are known by how the dictionary explains them. */

/** The dictionary's own marks for an ethnic slur and for an obscenity. */
const marked = /;u (06718862|07124340) n /;
const insult =
  /\b(offensive|insulting|derogatory|disparaging|obscene|vulgar)\b[^;]* (terms?|names?|words?|references?) (for|of address|to|used)\b|\bterm\b.* (considered|regarded as) offensive/i;
const explicit =
  /\b(intercourse|copulat\w+|coit\w+|prostitutes?|house of prostitution|whores?|pimps?|erotic\w*|pornograph\w+|masturbat\w+|orgasm\w*|ejaculat\w+|sodomy|fornicat\w+|adulterer|lewd\w*|lascivious\w*|lust|lustful|lovemaking|promiscuous|anal sex|sex (acts?|appeal|symbol|with)|(has|had|have|having|suggest) sex|sexual (gratification|desires?|pleasure|attraction to (animals|dead))|(of|expose) (the|your own) genitals?|a homosexual man)\b/i;
const mention = /\bsexual(ly|ity)?\b/i;
/** What biology, health and conduct have to say of it is taught at school. */
const taught =
  /\b(reproduc\w+|spores?|fungal|gametes?|cells?|generations|hormones?|steroid|infections?|diseases?|transmitted|characteristics|maturity|offspring|animals?|mammals?|species|plants?|coelenterates|ova|asexual\w*|only one sex|independent of|(same|opposite) sex|both sexes|your own sex|mores|conventions|morality|abstain\w*|fidelity|unfaithful|faithful|not having|virginity|continence|self constraint|without sexual|romance|identification|role|psycho\w+|Freudian|anthropologist|disorder)\b/i;

/** Slang for which the dictionary has the explanation of a decent word: how that begins. */
const slang: Record<string, string> = {
  abo: 'a dark-skinned member',
  ball: 'one of the two male',
  bush: 'hair growing in the pubic',
  cracker: 'a poor White',
  egg: 'one of the two male',
  frog: 'a person of French',
  goy: 'a Christian as',
  knocker: 'either of two soft',
  limey: 'a man of English',
  nut: 'one of the two male',
  queer: 'homosexual',
  redneck: 'a poor White',
  squaw: 'an American Indian',
};

/** `line` is the record of the sense in the dictionary's data, `definition` how it explains it. */
export function isForSchool(word: string, line: string, definition: string): boolean {
  const indecent = slang[word];
  if (indecent && definition.startsWith(indecent)) return false;
  if (marked.test(line) || insult.test(definition)) return false;
  // Who keeps from it is no such matter.
  if (/^(abstaining|morally pure|not having)\b/.test(definition)) return true;
  return !explicit.test(definition) && (!mention.test(definition) || taught.test(definition));
}
