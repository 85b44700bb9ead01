/*
 * Turns the rooms of school 1 into storage locations and fills each with the things listed for its
 * type of room. Custodians and items both hang on the location ids given here, and items find
 * their category by its name. No random numbers are drawn: dates and property numbers are computed
 * from location and name, so the same input gives the same stock. The result is keyed by table
 * name, ready to be spread among the tables of the seed.
 */
import { addDays } from '../core/dates.ts';
import type { Room } from './places.ts';

/**
 * What an entry leaves out is filled in by `buildInventory`: unit "pc", minimum 0, condition
 * "good", not consumable, and no code or cost.
 */
type Kind = [
  name: string,
  category: string,
  quantity: number,
  more?: {
    unit?: string;
    /**
     * Becomes `min_stock`. Some quantities lie below it on purpose of the sample, such as 4 packs
     * of litmus paper with a minimum of 10.
     */
    min?: number;
    condition?: string;
    consumable?: boolean;
    /**
     * Belongs to the kind, not to the single room: two laboratories would both list their
     * microscopes as SCI-MIC.
     */
    code?: string;
    /**
     * Also decides whether the item gets a property number; without a cost it has none.
     */
    cost?: number;
  },
];

/**
 * Ids follow the position, from 1 for ICT equipment to 7 for learning materials. Items look
 * categories up by name, so a renamed one must be renamed in `keptIn` too, or its items get a null
 * category.
 */
const categories = [
  {
    name: 'ICT equipment',
    type: 'equipment',
    icon: 'computer',
    description: 'Computers, projectors and what belongs to them.',
  },
  {
    name: 'Laboratory apparatus',
    type: 'equipment',
    icon: 'laboratory',
    description: 'For experiments in Science.',
  },
  {
    name: 'Workshop tools',
    type: 'equipment',
    icon: 'tool',
    description: 'Hand and power tools of the TLE workshop.',
  },
  { name: 'Sports equipment', type: 'equipment', icon: null, description: null },
  { name: 'Furniture', type: 'equipment', icon: 'furniture', description: null },
  { name: 'Office and class supplies', type: 'consumable', icon: 'package', description: 'What is used up.' },
  {
    name: 'Learning materials',
    type: 'material',
    icon: 'book',
    description: 'Maps, models and kits for lessons.',
  },
].map((category, index) => ({ id: index + 1, school_id: 1, ...category }));

/** What is kept in a room of this type. */
// biome-ignore format: one item a line
const keptIn: Record<string, Kind[]> = {
  laboratory: [
    ['Compound microscope', 'Laboratory apparatus', 12, { code: 'SCI-MIC', cost: 14_500 }],
    ['Beaker set', 'Laboratory apparatus', 20, { unit: 'set', min: 5 }],
    ['Bunsen burner', 'Laboratory apparatus', 10],
    ['Digital balance', 'Laboratory apparatus', 3, { min: 3, code: 'SCI-BAL', cost: 4_200 }],
    ['Safety goggles', 'Laboratory apparatus', 45, { min: 20 }],
    ['Litmus paper', 'Office and class supplies', 4, { unit: 'pack', min: 10, consumable: true }],
    ['Human torso model', 'Learning materials', 1, { condition: 'fair' }],
  ],
  computer_lab: [
    ['Projector', 'ICT equipment', 6, { code: 'ICT-PRJ', cost: 24_000 }],
    ['Laptop', 'ICT equipment', 15, { code: 'ICT-LAP', cost: 31_500 }],
    ['Desktop computer', 'ICT equipment', 38, { code: 'ICT-DSK', cost: 27_000 }],
    ['HDMI cable', 'ICT equipment', 8, { min: 4 }],
    ['Portable speaker', 'ICT equipment', 4, { code: 'ICT-SPK' }],
    ['Document camera', 'ICT equipment', 1, { code: 'ICT-DOC' }],
    ['Printer', 'ICT equipment', 2, { code: 'ICT-PRN', condition: 'fair' }],
    ['Wireless router', 'ICT equipment', 0, { min: 1, condition: 'damaged' }],
  ],
  workshop: [
    ['Cordless drill', 'Workshop tools', 4, { code: 'TLE-DRL', cost: 3_900 }],
    ['Welding machine', 'Workshop tools', 1, { code: 'TLE-WLD', cost: 12_800 }],
    ['Soldering iron', 'Workshop tools', 16, { min: 6 }],
    ['Multimeter', 'Workshop tools', 10, { min: 4 }],
    ['Screwdriver set', 'Workshop tools', 8, { unit: 'set', condition: 'fair' }],
    ['Sewing machine', 'Workshop tools', 6, { condition: 'fair' }],
    ['Solder wire', 'Office and class supplies', 0, { unit: 'roll', min: 3, consumable: true }],
  ],
  multipurpose: [
    ['Volleyball', 'Sports equipment', 10, { min: 4 }],
    ['Basketball', 'Sports equipment', 8, { min: 4 }],
    ['Badminton racket', 'Sports equipment', 18],
    ['Sound system', 'ICT equipment', 1, { code: 'ICT-SND', cost: 38_000 }],
    ['Monobloc chair', 'Furniture', 300],
  ],
  library: [
    ['Scientific calculator', 'Learning materials', 25, { min: 5 }],
    ['Wall map of the Philippines', 'Learning materials', 5],
    ['Globe', 'Learning materials', 3],
    ['Bond paper', 'Office and class supplies', 22, { unit: 'ream', min: 15, consumable: true }],
    ['Whiteboard marker', 'Office and class supplies', 9, { unit: 'box', min: 10, consumable: true }],
    ['Reading lamp', 'Furniture', 6],
  ],
  classroom: [
    ['Armchair', 'Furniture', 45],
    ['Electric fan', 'Furniture', 2, { condition: 'fair' }],
  ],
};

type User = { id: number; username: string };

/** Rooms in which things are kept, what is kept there and by whom. */
export function buildInventory(rooms: Room[], users: User[], today: string) {
  const idOf = (username: string) => users.find((user) => user.username === username)?.id ?? null;
  // The null for classrooms is meant: `in` finds the key, so they get no custodian, whereas a type
  // that isn't listed falls to the librarian.
  const keeperOf: Record<string, number | null> = { laboratory: idOf('teacher'), classroom: null };
  // Filtering comes before numbering, so ids and codes have no gaps: the third room kept is
  // location 3 with code LOC-003, whatever its room id. Rooms of a type without a list in `keptIn`
  // are left out.
  const locations = rooms
    .filter(({ school_id, room_type }) => school_id === 1 && room_type in keptIn)
    .map(({ id, room_name, room_type, capacity }, index) => ({
      id: index + 1,
      school_id: 1,
      room_id: id,
      name: room_name,
      code: `LOC-${String(index + 1).padStart(3, '0')}`,
      room_type,
      capacity,
    }));
  // Laboratories and workshops have an assignment type of their own; the other rooms share "room".
  // The user may still be null here, and such rows are dropped on return.
  const keepers = locations.map(({ id, room_type }) => ({
    location_id: id,
    user_id: room_type in keeperOf ? keeperOf[room_type] : idOf('librarian'),
    assignment_type: ['laboratory', 'workshop'].includes(room_type) ? room_type : 'room',
  }));
  // A laptop in location 3 gets property number PN-003-LAP. Its date is 200 + (3 × 37 + 6 × 61) %
  // 1400 = 677 days before today; the remainder keeps all dates between 200 and 1,599 days back.
  // Two priced items in one room whose names share their first three letters would get the same
  // number.
  const items = locations.flatMap((location) =>
    (keptIn[location.room_type] ?? []).map(([name, category, quantity, more = {}]) => ({
      school_id: 1,
      name,
      code: more.code ?? null,
      property_number: more.cost ? `PN-${location.code.slice(4)}-${name.slice(0, 3).toUpperCase()}` : null,
      category_id: categories.find((entry) => entry.name === category)?.id ?? null,
      location_id: location.id,
      quantity,
      available_qty: quantity,
      unit: more.unit ?? 'pc',
      min_stock: more.min ?? 0,
      condition: more.condition ?? 'good',
      is_consumable: more.consumable ?? false,
      acquisition_date: addDays(today, -200 - ((location.id * 37 + name.length * 61) % 1_400)),
      acquisition_cost: more.cost ?? null,
    })),
  );
  // Items are numbered only now, after the lists of all rooms are joined, as an index within a
  // room would start again at each one. The general custodian has no location, and user 1 stands
  // in if there is no librarian.
  return {
    inventory_categories: categories,
    inventory_locations: locations,
    inventory_items: items.map((item, index) => ({ id: index + 1, ...item })),
    custodian_assignments: [
      ...keepers.flatMap(({ user_id, ...place }) => (user_id ? [{ user_id, ...place }] : [])),
      { user_id: idOf('librarian') ?? 1, location_id: null, assignment_type: 'general' },
    ].map((assignment) => ({ school_id: 1, assigned_date: addDays(today, -120), ...assignment })),
  };
}
