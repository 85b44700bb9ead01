/*
 * Checks which payment notices a class gets when it is opened after others were already asked. The
 * table tries speakersFor alone, on classes written as short names. The other tests go through the
 * routes of a test school: they ask for money first, open a class, and then look for its id among
 * the section_ids of each notice. That order matters, since a new class takes over what the
 * existing ones are asked for.
 */
import { expect, it } from 'vitest';
import type { PaymentNotice } from '../../src/payments/records.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';
import { speakersFor } from './newClass.ts';

type Section = { id: number; grade_level: number; grade_level_id: number };

// Each row holds the title, the opened class, the others, and the speakers expected without and
// with isOfGradeLevel. In the second row 7 Ilang is the only other class of the grade, so the
// whole school speaks, but for a notice of the grade level 7 Ilang is enough. In the last row the
// two 11 Rizal share the name of the opened class and so count one by one, which makes two.
it.each([
  [
    'all others of the grade',
    '7 Rosal',
    ['7 Ilang', '7 Camia', '8 Narra'],
    '7 Ilang, 7 Camia',
    '7 Ilang, 7 Camia',
  ],
  [
    'the whole school beside one of the grade',
    '7 Rosal',
    ['7 Ilang', '8 Narra'],
    '7 Ilang, 8 Narra',
    '7 Ilang',
  ],
  ['nobody beside one class', '7 Rosal', ['7 Ilang'], '', '7 Ilang'],
  ['nobody for the first one of a grade', '7 Rosal', ['8 Narra', '8 Molave'], '', ''],
  ['nobody beside the subsections of one', '11 Luna', ['11 Rizal', '11 Rizal'], '', '11 Rizal, 11 Rizal'],
  [
    'two subsections for a third',
    '11 Rizal',
    ['11 Rizal', '11 Rizal', '8 Narra'],
    '11 Rizal, 11 Rizal',
    '11 Rizal, 11 Rizal',
  ],
])('has %s speak for all', (_, opened, others, expected, ofGradeLevel) => {
  // In others.map(classOf) the index becomes the id, so two classes of the same name stay
  // distinct. The opened class gets -1, which no index can be.
  const classOf = (name: string, id: number) => {
    const [grade, base_name = ''] = name.split(' ');
    return { id, grade_level_id: Number(grade), base_name };
  };
  // Turns the result back into the notation of the table; no speakers give an empty string.
  const speakers = (isOfGradeLevel: boolean) =>
    speakersFor(classOf(opened, -1), others.map(classOf), { isOfGradeLevel })
      .map(({ grade_level_id, base_name }) => `${grade_level_id} ${base_name}`)
      .join(', ');
  expect([speakers(false), speakers(true)]).toEqual([expected, ofGradeLevel]);
});

// Each row brings its own way to open a class: a new section in the same grade level, or a further
// subsection of the class beside it.
it.each<[string, number, (send: Send, beside: Section) => ReturnType<Send>]>([
  [
    'section',
    7,
    (send, { grade_level_id }) =>
      send('POST', '/tavrel/sections', { section_name: 'Ilang-Ilang', grade_level_id }),
  ],
  [
    'subsection',
    11,
    (send, { id }) => send('POST', `/tavrel/sections/${id}/subsections`, { subsection_name: 'New' }),
  ],
])('asks a new %s for what all classes are asked for, and nobody twice', async (_, grade, open) => {
  const school = openTestSchool();
  const [principal, registrar] = [await school.signIn('principal'), await school.signIn('registrar')];
  const sections: Section[] = (await dataOf(registrar('GET', '/tavrel/sections'))).data;
  const beside = sections.find(({ grade_level }) => grade_level === grade) as Section;
  // Gives back the id of the new notice, by which it is found again below.
  const ask = async (title: string, asked: Section[]) => {
    const notice = { title, category_type: 'classroom_project', amount: 60 };
    const section_ids = asked.map(({ id }) => id);
    return (await dataOf(principal('POST', '/payments', { ...notice, section_ids }))).ids[0];
  };
  const idCard = await ask('ID card', sections);
  // The class beside the new one is left out here. It is one of the speakers, so this notice is
  // not for everyone and must not reach the new class.
  const fieldTrip = await ask(
    'Field trip',
    sections.filter((section) => section !== beside),
  );
  // Asked of this grade alone. It reaches the new class only if the other classes of the grade
  // speak, as the rest of the school does not have it.
  const ofGrade = await ask(
    'Yearbook',
    sections.filter(({ grade_level }) => grade_level === grade),
  );
  // Pays the full 60 of the ID card, so a second payment for the same learner has to be refused.
  const pay = (student_id: number) =>
    principal('POST', `/payments/${idCard}/collections`, {
      ...{ student_id, amount_paid: 60, payment_date: '2026-10-06', payment_method: 'cash' },
    });
  const { roster } = await dataOf(registrar('GET', `/tavrel/sections/${beside.id}/learners`));
  const [hasPaid, owes] = roster.map(({ id }: { id: number }) => id);
  expect((await pay(hasPaid)).status).toBe(200);

  school.server.clock.set('2026-10-07T06:30:00+08:00');
  const { id: section } = await dataOf(open(registrar, beside));
  // Both learners move to the new class, one with the ID card paid and one without.
  for (const learner of [hasPaid, owes]) {
    await dataOf(registrar('PUT', `/tavrel/students/${learner}`, { section_id: section }));
  }
  expect((await pay(owes)).status).toBe(200);
  // The payment made in the former class still counts, because the new class is joined to the same
  // notice and gets no copy of it.
  expect((await pay(hasPaid)).errors?.amount_paid?.[0]).toContain('already paid in full');
  const { categories } = await dataOf(principal('GET', '/payments'));
  const asks = (notice: number) =>
    categories.find(({ id }: PaymentNotice) => id === notice).section_ids.includes(section);
  expect([asks(idCard), asks(fieldTrip), asks(ofGrade)]).toEqual([true, false, true]);
  school.server.close();
});

// The two subsections count as one section, so for the 'hrpta' notices the whole school has to
// agree. The Rizal fund fails that, and the ID card passes. The assembly is 'glpta', for which the
// grade alone speaks.
it('asks a new section for nothing that the subsections of the only other one pay as their own', async () => {
  const school = openTestSchool();
  const [principal, registrar] = [await school.signIn('principal'), await school.signIn('registrar')];
  const sections: Section[] = (await dataOf(registrar('GET', '/tavrel/sections'))).data;
  const ask = async (title: string, asked: Section[], category_type = 'hrpta') => {
    const notice = { title, category_type, amount: 60, section_ids: asked.map(({ id }) => id) };
    return (await dataOf(principal('POST', '/payments', notice))).ids[0];
  };
  const subsections = sections.filter(({ grade_level }) => grade_level === 11);
  expect(subsections).toHaveLength(2);
  const notices = [
    await ask('Rizal fund', subsections),
    await ask('Grade 11 assembly', subsections, 'glpta'),
    await ask('ID card', sections),
  ];
  const grade_level_id = subsections[0]?.grade_level_id;
  const { id } = await dataOf(
    registrar('POST', '/tavrel/sections', { section_name: 'Del Pilar', grade_level_id }),
  );
  const { categories } = await dataOf(principal('GET', '/payments'));
  const asked = notices.map((notice) =>
    categories.find((one: PaymentNotice) => one.id === notice).section_ids.includes(id),
  );
  expect(asked).toEqual([false, true, true]);
  school.server.close();
});

it('asks the first class of a grade for nothing of another grade', async () => {
  const school = openTestSchool({ now: '2026-06-02T09:05:00+08:00' });
  const [principal, registrar] = [await school.signIn('principal'), await school.signIn('registrar')];
  const { db } = school.server;
  // Leaves active classes in grade level 1 alone, so that grade level 2 has none when its first
  // class is opened.
  db.run('UPDATE sections SET is_active = 0 WHERE grade_level_id <> 1');
  const sections: Section[] = (await dataOf(registrar('GET', '/tavrel/sections'))).data;
  const trip = { title: 'Grade 7 field trip', category_type: 'glpta', amount: 60 };
  await dataOf(principal('POST', '/payments', { ...trip, section_ids: sections.map(({ id }) => id) }));
  const open = async (section_name: string, grade_level_id: number) =>
    (await dataOf(registrar('POST', '/tavrel/sections', { section_name, grade_level_id }))).id;
  // The classes are opened one after the other, and the order counts. Camia gets the trip only
  // because Ilang-Ilang, by then one of the speakers of the grade, was given it before.
  const opened = [await open('Ilang-Ilang', 1), await open('Bakawan', 2), await open('Camia', 1)];
  const { categories } = await dataOf(principal('GET', '/payments'));
  const asked = categories.find(({ title }: PaymentNotice) => title === trip.title).section_ids;
  expect(opened.map((section) => asked.includes(section))).toEqual([true, false, true]);
  school.server.close();
});
