/*
 * Holds ready-made exam questions for three subjects as constant lists. The two commonest kinds
 * are made by small helpers that wrap the text and give one point; the kinds with several answers,
 * pairs, gaps or an essay are written out in full. Answers to choices are positions counted from
 * 0, so reordering the choices means changing the answer too. The markers in a gap text count from
 * 1 instead: [3] belongs to the third gap, whose answer 2 picks Carla. Essays carry no points.
 */
import type { Question } from '../exams/questions.ts';

/**
 * The answer is a position in the choices, not a value: for '7', '0', '−4' and '½' an answer of 2
 * means −4. The text goes into the paragraph as HTML, which lets a question use tags such as sup
 * for a power, but a literal less-than sign or ampersand has to be written as an entity.
 */
const choice = (text: string, choices: string[], answer: number): Question => ({
  kind: 'choice',
  text: `<p>${text}</p>`,
  points: 1,
  choices,
  answer,
});
/**
 * Takes any number of accepted spellings after the text. They are listed one by one where learners
 * may type the same answer differently: −72 ÷ 9 accepts -8 with a hyphen as well as −8 with a
 * minus sign, and a price is accepted with or without its peso sign. Pass at least one, since the
 * signature does not demand it and the list would otherwise be empty.
 */
const short = (text: string, ...accepted: string[]): Question => ({
  kind: 'text',
  text: `<p>${text}</p>`,
  points: 1,
  accepted,
});

/**
 * The labels give the measures, and the question's answer follows from them: 180 - 60 - 40 = 80.
 * Whoever changes an angle must also change the accepted answers and the description passed with
 * the picture. The namespace has to stay, because a browser does not draw an SVG loaded as an
 * image without it.
 */
const triangle = `<svg xmlns="http://www.w3.org/2000/svg" width="220" height="130"><path d="M20 110h180L60 20z" fill="#dcefe3" stroke="#1c6b45" stroke-width="2"/><g font-family="sans-serif" font-size="15"><text x="42" y="104">60°</text><text x="150" y="104">40°</text><text x="62" y="50">x</text></g></svg>`;
/**
 * Puts the drawing into the question itself, so no separate image file is needed. Encoding is
 * required: a bare # in a color would start a fragment and cut the drawing off, and a double quote
 * would end the attribute. The description is inserted as it is and so must not contain a double
 * quote. The angle question sets its text after spreading the short question, so that the version
 * with the picture replaces the plain one.
 */
const picture = (svg: string, described: string) =>
  `<img src="data:image/svg+xml,${encodeURIComponent(svg)}" alt="${described}">`;

// biome-ignore format: one question a line
export const mathematics: Question[] = [
  choice('Which number is an integer but not a whole number?', ['7', '0', '−4', '½'], 2),
  short('Add: −18 + 25', '7'),
  short('Subtract: 12 − (−9)', '21'),
  short('Multiply: (−6) × (−8)', '48'),
  short('Divide: −72 ÷ 9', '-8', '−8'),
  choice('Which set is a subset of {2, 4, 6, 8}?', ['{1, 2}', '{4, 8}', '{2, 3, 4}', '{10}'], 1),
  choice('Which of these is an irrational number?', ['√16', '0.25', '√2', '⅔'], 2),
  { kind: 'several', text: '<p>Tick every prime number.</p>', points: 2, choices: ['2', '9', '13', '21', '29'], answers: [0, 2, 4] },
  short('What is the greatest common factor of 24 and 36?', '12'),
  short('What is the least common multiple of 6 and 8?', '24'),
  choice('What is 3<sup>4</sup>?', ['12', '64', '81', '7'], 2),
  short('Write ¾ as a decimal.', '0.75', '.75'),
  choice('Which fraction is equal to 0.4?', ['¼', '⅖', '⅘', '4⁄100'], 1),
  short('A jeepney ride costs ₱13. How much do 7 riders pay together, in pesos?', '91', '₱91'),
  short('A ₱450 bag is sold at 20% off. What is its new price, in pesos?', '360', '₱360'),
  { kind: 'pairs', text: '<p>Match each expression with its value when <i>x</i> = 3.</p>', points: 3, items: ['2x + 1', 'x² − 4', '10 − 3x'], choices: ['1', '5', '7'], answers: [2, 1, 0] },
  short('Solve for <i>x</i>: <i>x</i> + 15 = 42', '27', 'x=27'),
  short('Solve for <i>x</i>: 4<i>x</i> = 52', '13', 'x=13'),
  choice('Which expression means “five less than twice a number”?', ['5 − 2n', '2n − 5', '2(n − 5)', '5n − 2'], 1),
  choice('Simplify: 7a + 3b − 2a', ['5a + 3b', '8ab', '9a + 3b', '5a − 3b'], 0),
  { ...short('What is the measure of angle <i>x</i>, in degrees?', '80', '80°'), text: `<p>What is the measure of angle <i>x</i>, in degrees?</p>${picture(triangle, 'A triangle with angles of 60°, 40° and x')}` },
  choice('Two angles are complementary. One measures 35°. What does the other measure?', ['45°', '55°', '145°', '65°'], 1),
  short('A rectangle is 9 cm long and 4 cm wide. What is its area in square centimeters?', '36'),
  short('What is the perimeter of a square with sides of 11 cm, in centimeters?', '44'),
  choice('How many sides has a heptagon?', ['5', '6', '7', '8'], 2),
  { kind: 'gaps', text: '<table><caption>Books read in a month</caption><thead><tr><th>Learner</th><th>Ana</th><th>Ben</th><th>Carla</th><th>Dan</th></tr></thead><tbody><tr><th>Books</th><td>3</td><td>5</td><td>8</td><td>4</td></tr></tbody></table><p>Together they read [1] books. The mean is [2], and [3] read the most.</p>', points: 3, gaps: [{ accepted: ['20'] }, { accepted: ['5'] }, { choices: ['Ana', 'Ben', 'Carla', 'Dan'], answer: 2 }] },
  short('What is the median of 4, 9, 2, 7 and 5?', '5'),
  choice('A bag has 3 red and 5 blue marbles. What is the probability of drawing a red one?', ['3⁄5', '3⁄8', '5⁄8', '1⁄3'], 1),
  short('How many meters are 2.5 kilometers?', '2500', '2,500 m'),
  { kind: 'essay', text: '<p>A classmate says that −5 is greater than −2, because 5 is greater than 2. Explain what is wrong.</p>', points: 0 },
];

// biome-ignore format: one question a line
export const science: Question[] = [
  choice('Which step comes first in a scientific investigation?', ['Drawing a conclusion', 'Asking a question', 'Recording the data', 'Sharing the result'], 1),
  choice('Which part of the microscope brings more light to the specimen?', ['Mirror', 'Eyepiece', 'Stage', 'Arm'], 0),
  { kind: 'several', text: '<p>Tick what both plant and animal cells have.</p>', points: 3, choices: ['Nucleus', 'Cell wall', 'Cell membrane', 'Chloroplast', 'Cytoplasm'], answers: [0, 2, 4] },
  { kind: 'pairs', text: '<p>Match each change with its name.</p>', points: 3, items: ['Ice becomes water', 'Water becomes vapor', 'Vapor becomes water'], choices: ['Condensation', 'Evaporation', 'Melting'], answers: [2, 1, 0] },
  choice('Salt is stirred into water until no more dissolves. What is the solution called?', ['Diluted', 'Saturated', 'Suspended', 'Neutral'], 1),
  short('What do we call a substance that is made of one kind of atom only?', 'element', 'an element'),
  choice('Which organism makes its own food?', ['Carabao', 'Mushroom', 'Rice plant', 'Eagle'], 2),
  { kind: 'gaps', text: '<p>In a food chain, energy passes from the [1] to the first [2].</p>', points: 2, gaps: [{ choices: ['consumer', 'decomposer', 'producer'], answer: 2 }, { accepted: ['consumer', 'consumers'] }] },
  short('A tricycle travels 60 meters in 12 seconds. What is its speed in meters per second?', '5', '5 m/s'),
  choice('Which wave needs a material to travel through?', ['Light', 'Sound', 'Radio', 'X-ray'], 1),
  choice('What moves along faults and causes earthquakes?', ['Clouds', 'Tides', 'Tectonic plates', 'Rivers'], 2),
  { kind: 'essay', text: '<p>Name one thing that your family does to be ready for a typhoon, and explain why it helps.</p>', points: 0 },
];

// biome-ignore format: one question a line
export const english: Question[] = [
  choice('Which sentence is in the past tense?', ['She walks to school.', 'She walked to school.', 'She will walk to school.'], 1),
  { kind: 'gaps', text: '<p>Neither of the boys [1] ready, but both [2] willing to help.</p>', points: 2, gaps: [{ choices: ['is', 'are'], answer: 0 }, { choices: ['is', 'are'], answer: 1 }] },
  { kind: 'pairs', text: '<p>Match each word with its opposite.</p>', points: 3, items: ['generous', 'ancient', 'humble'], choices: ['modern', 'proud', 'selfish'], answers: [2, 0, 1] },
  { kind: 'several', text: '<p>Tick the adverbs.</p>', points: 2, choices: ['slowly', 'lovely', 'often', 'quick'], answers: [0, 2] },
  short('What do we call words that sound alike but differ in meaning, such as “sea” and “see”?', 'homophones', 'homophone'),
  { kind: 'essay', text: '<p>Write a paragraph about someone in your barangay whom you admire.</p>', points: 0 },
];
