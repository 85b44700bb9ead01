/*
 * Spreads children over the given seats and groups them into families. The known families come
 * first, on seats that seatIn looks up by section name; the seats left over are shuffled, grouped
 * by siblingSeats and turned into people by newFamily. Seats are compared as objects and not by
 * their values, so the list passed in must hold the very objects of the imported seats.
 */
import {
  boyNames,
  fatherNames,
  girlNames,
  lastNames,
  longBoyNames,
  longGirlNames,
  motherNames,
} from './names.ts';
import type { Random } from './random.ts';
import { type Seat, seats, sections } from './sections.ts';

export type Child = {
  firstname: string;
  suffix?: string;
  sex: 'Male' | 'Female';
  seat: Seat;
  exit?: 'transferred_out';
};
export type Family = {
  lastname: string;
  /** The mother's maiden name, which is every child's middle name. */
  maiden: string;
  mother?: string;
  father?: string;
  grandmother?: string;
  children: Child[];
  tags?: { ip?: boolean; four_ps?: boolean; muslim?: boolean };
};

/** The families of the demo accounts, and what chance alone wouldn't bring. */
const knownFamilies: Family[] = [
  {
    lastname: 'Dela Cruz',
    maiden: 'Bautista',
    mother: 'Marites',
    father: 'Rogelio',
    children: [
      { firstname: 'Juan Carlos', sex: 'Male', seat: seatIn('Sampaguita') },
      { firstname: 'Maria Angelica', sex: 'Female', seat: seatIn('Mabini') },
      { firstname: 'John Paul', sex: 'Male', seat: seatIn('Rizal (TechPro)') },
    ],
    tags: { four_ps: true },
  },
  {
    lastname: 'Ocampo',
    maiden: 'Lumibao',
    mother: 'Jocelyn',
    father: 'Edwin',
    children: [{ firstname: 'Princess Mae', sex: 'Female', seat: seatIn('Sampaguita', 1) }],
  },
  {
    lastname: 'Reyes',
    maiden: 'Salonga',
    mother: 'Maria Lourdes',
    father: 'Emilio',
    children: [{ firstname: 'Miguel Antonio', sex: 'Male', seat: seatIn('Diamante') }],
  },
  {
    lastname: 'Macarambon',
    maiden: 'Dimaporo',
    mother: 'Norhata',
    father: 'Abdul Rashid',
    children: [
      { firstname: 'Fatima Aisha', sex: 'Female', seat: seatIn('Narra') },
      { firstname: 'Omar', sex: 'Male', seat: seatIn('Diamante', 1) },
    ],
    tags: { muslim: true },
  },
  {
    lastname: 'Zamora',
    maiden: 'Cayabyab',
    mother: 'Irene',
    children: [{ firstname: 'Jericho', sex: 'Male', seat: seatIn('Molave'), exit: 'transferred_out' }],
  },
];

/** Everyone's family: each seat of each section is taken by one child. */
export function buildFamilies(everySeat: Seat[], random: Random): Family[] {
  // A copy, because splice and pop would otherwise empty the caller's list.
  const free = [...everySeat];
  // Takes out the seats of the known families, so that no second child is put there. For a seat
  // that isn't in the list, indexOf gives -1 and splice would drop the last free seat instead.
  for (const { seat } of knownFamilies.flatMap(({ children }) => children))
    free.splice(free.indexOf(seat), 1);
  const groups = siblingSeats(random.shuffle(free), random);
  return [...knownFamilies, ...groups.map((group) => newFamily(group, random))];
}

/** Siblings go to the same school, two grades apart or more, so that their birthdays can't collide. */
function siblingSeats(free: Seat[], random: Random): Seat[][] {
  const groups: Seat[][] = [];
  for (let first = free.pop(); first; first = free.pop()) {
    const group = [first];
    // Three of the six entries ask for one child, two for two children and one for three.
    const wanted = random.pick([1, 1, 1, 2, 2, 3]);
    // A seat must fit every sibling chosen so far, not just the first: with grades 7 and 10 in the
    // group, 12 still fits, but 8, 9 and 11 don't.
    const fits = (seat: Seat) =>
      group.every(
        (other) =>
          other.section.school_id === seat.section.school_id && Math.abs(other.grade - seat.grade) >= 2,
      );
    while (group.length < wanted) {
      const index = free.findIndex(fits);
      // Near the end few seats are left, so a group may stay smaller than wanted.
      if (index < 0) break;
      group.push(...free.splice(index, 1));
    }
    groups.push(group);
  }
  return groups;
}

function newFamily(group: Seat[], random: Random): Family {
  // Shuffled once for the family and then read by the child's index, so two brothers get different
  // entries of the list.
  const names = { Male: random.shuffle(boyNames), Female: random.shuffle(girlNames) };
  const children = group.map((seat, index): Child => {
    const sex = random.pick(['Male', 'Female'] as const);
    const long = sex === 'Male' ? longBoyNames : longGirlNames;
    return { firstname: random.chance(0.03) ? random.pick(long) : (names[sex][index] ?? ''), sex, seat };
  });
  const family: Family = {
    lastname: random.pick(lastNames),
    maiden: random.pick(lastNames),
    children,
    tags: { ip: random.chance(0.03), four_ps: random.chance(0.25) },
  };
  // Returns before a mother or father is drawn: the grandmother stands alone in such a family.
  if (random.chance(0.05)) return { ...family, grandmother: random.pick(motherNames) };
  if (random.chance(0.95)) family.mother = random.pick(motherNames);
  // A father is certain when there is no mother, so each family made here has at least one adult.
  if (!family.mother || random.chance(0.7)) family.father = random.pick(fatherNames);
  const son = children.find(({ sex }) => sex === 'Male');
  // Only the first son can be named after the father, and only once a father has been drawn.
  if (son && family.father && random.chance(0.15)) {
    son.firstname = family.father;
    son.suffix = random.pick(['Jr.', 'Jr.', 'III']);
  }
  return family;
}

/** One place, by default the first, in a section of this year. */
function seatIn(name: string, place = 0): Seat {
  // Runs while knownFamilies is being built, so a wrong section name already fails when the module
  // is loaded.
  const section = sections.find((one) => one.school_year_id === 2 && one.section_name === name);
  const seat = seats.filter((one) => one.section === section)[place];
  if (!seat) throw new Error(`Section ${name} has no such seat.`);
  return seat;
}
