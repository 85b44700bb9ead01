/*
 * Holds the complete wording of the privacy notice as one constant, without any logic.
 * PrivacyArticle reads it once when it loads: title and intro go to the head of the article, and
 * the sections pass through plainSections before they are shown. The order of the sections here is
 * therefore the order on the page. A section is a pair of heading and paragraph, and the heading
 * also becomes a topic, so renaming it changes both places.
 */
import type { PublicPageText } from '../pageText';

/**
 * The periods and limits are written out as prose: seven days of class periods, a reminder two
 * minutes before, a pause after three failed tries, two weeks for unsaved typing. Nothing ties
 * them to the code that carries them out, so a change there has to be repeated here by hand. A
 * heading that begins like "Patch update · 2" would be taken for a release note and dropped from
 * the page. The test of the routes finds the page by the heading "Data Privacy Notice", so a new
 * title has to be changed there as well.
 */
export const privacyText: PublicPageText = {
  title: 'Data Privacy Notice',
  intro:
    'How Nimbra School Records handles the data of learners, families and teachers, of learner support, payments, the school and its devices, in a browser and in the Android app.',
  sections: [
    [
      'Offline camera attendance',
      'Attendance is proved by where the learner’s device is, not by the camera. For days without connection, the Android app keeps three things in encrypted storage: a copy of the learner’s profile selfie for the camera check, the class periods of the next seven days for reminders, and how near to the school a check-in must be made. Signing out removes all three. A check-in made without connection waits there too, with its class, its time and the position of the device, until the school can be reached. If the learner signs out first, it stays encrypted and is sent when the same learner signs in again. Live camera pictures are never saved.',
    ],
    [
      'Camera and notification permissions',
      'The device asks for the camera only when a learner chooses to take a profile selfie or to test the camera check. The check first finds the precise location, then opens one preview of the front camera and closes it at the end. Nobody needs the camera for attendance, and a teacher or adviser can always mark a learner in class. Notifications are a choice as well. In the Android app, one reminds the learner of each class two minutes before it starts, without any picture. Each permission can be changed later in the settings of the device or the browser.',
    ],
    [
      'Camera attendance and biometric data',
      'Taking a profile selfie is voluntary. It is taken with the live camera, serves as the learner’s profile picture, and can be replaced once every seven days. In the camera test, the device compares the face before it with that selfie, asks the learner to face the camera, and checks that a living person is there and not a picture. All of this happens on the device. The school receives the method, the name of the task, the scores, a number that counts only once, the time and the location. Of these it keeps only that number, and the test records no attendance.',
    ],
    [
      'Permission, fairness, and safeguards',
      'The device asks before it uses the camera or the location, and a learner may refuse. A face that was not recognized proves neither absence nor misconduct nor fraud: after three failed tries the check pauses, and a teacher or adviser takes over. A school that uses the check assesses its effect on privacy first, tests whether it works equally well for all learners, has a person look at suspected deception, decides how long records are kept, trains its staff, and offers a way without biometrics. Republic Act No. 10173, its implementing rules and NPC Circular 2023-06 protect these records.',
    ],
    [
      'Data handled',
      'Of a learner, the school keeps the name, photo, learner number, birthdate, sex and contacts; enrollment, attendance, grades and reading levels; health measurements and clinic visits; guidance and support records; contributions and receipts; and borrowed books and equipment. The official forms also ask whether a learner is Muslim, belongs to an indigenous people, or takes part in 4Ps, ALIVE or special needs education. Of parents, it keeps contacts, address, occupation, education, income and family status, and their part in the PTA and Brigada Eskwela; of staff, their posts, classes, training and health measurements. Of the school’s games, it keeps the matches, the points and the messages. Learners and staff who play see each other’s names, classes and results in rooms and on leaderboards; a family’s account meets staff and its own children alone. What players write during a match can be read by these players only, and what spectators write by the spectators. When a device has to prove that it is at school, its position is compared with the school’s boundary and not stored. For security, the school also keeps sign-ins, the devices and network addresses that changes came from, and who has opened protected records.',
    ],
    [
      'Purpose and lawful use',
      'The data serves to teach and assess learners, to know that they are safe at school, to support them and their families, to account for money, books and equipment, and to make the official forms and reports that the department requires. Only what is necessary, factual and appropriate may be entered. Nothing here serves advertising, and nobody may use a record for a purpose that has nothing to do with school.',
    ],
    [
      'Offline Android data',
      'So that work goes on without connection, a device keeps copies of records, but only of those that the account may open. The Android app encrypts them, and changes that wait to be sent, with keys that the Android Keystore protects. A browser encrypts its copies too, with a key that cannot be taken out of it. Signing out removes the copies. Changes that could not be sent stay encrypted on the device until the same person signs in again. What is typed into a form and not yet saved stays there as well, for two weeks at most, and only the same person is offered it again; passwords, files and signatures are left out. A browser locks it with a key that the school hands out at each sign-in and that leaves the browser when the person signs out, so nobody else at that computer can read it. One thing is not encrypted: examination answers that were handed in from a browser and have not reached the school yet. Please sign out on a shared computer, since an open session shows all that its account may see.',
    ],
    [
      'Sensitive learner-support records',
      'An anecdotal record holds what was observed and what was done about it, without opinions or labels. It can be read by the person who reported it, the learner’s present adviser, a former one who has acted on it, the school heads, guidance once it was endorsed to them, and the learner and the family concerned; a family reads nothing about other children. When a record is corrected, staff can still read what it said before. Each opening of such a record is noted. It is not given to anyone else unless the law requires it.',
    ],
    [
      'Grade and payment visibility',
      'Learners, their families and the adviser see grades once the subject teacher has finalized a term. A teacher may also show them earlier; they are then marked as not final. Families see the payment notices, balances, receipts and approvals of their own children, and teachers those of the classes that they teach or advise. School heads and coordinators see the grades and payments of the whole school, or of the grades and sections to which their account is limited; guidance, the disbursing officer and appointed collectors see its payments.',
    ],
    [
      'Library visibility',
      'Learners see the textbooks that were given to them and the books that they have borrowed; families see those of their children. Teachers see the books of the classes that they teach or advise. The library and the school’s other offices see all loans, so that each book finds its way back.',
    ],
    [
      'Family-tree visibility',
      'Learners and parents see their own family. Advisers, the nurse, guidance and the school office see the families in their care, with the contacts by which parents are reached. Subject teachers see who belongs to a learner of their classes, but no telephone numbers. A card in the tree shows a name, a photo, the relationship and, for a learner, the class; the income and family status of a household are shown only to those who keep its record.',
    ],
    [
      'Health information',
      'Health data is sensitive. Learners enter only their own height and weight; the school works out the body mass index, and the nurse reviews the entry before it counts. The nurse and the school heads keep the health records of the whole school, and advisers those of their class. A family reads those of its children. The body mass index is a first sign for the nurse to look at. It is not a diagnosis.',
    ],
    [
      'Asset and inventory visibility',
      'Learners see the equipment that they may ask for, and their own requests and returns. The teacher or custodian who signs for an item sees who has it. Custodians and the property office see the items, places and loans that they answer for.',
    ],
    [
      'Access and security',
      'Nobody sees a learner’s record without signing in. The server checks each time whether the account may see or change the record, by its role, its classes and its family. What is entered is checked, and a change that is sent twice counts once. Passwords are stored only in a form from which they cannot be read back. Changes are noted with the person who made them. The school protects the server and its backups, and gives nobody more rights than their work needs. You decide whether your device shows notifications. Sign in only where the address begins with https: the connection is encrypted then.',
    ],
    [
      'Retention, rights, and incidents',
      'School records are kept and disposed of under the schedules of the department and the law. You may ask to see the data about you or your child and to have mistakes corrected: turn to the head or the privacy contact of the school that keeps your records: the one that you or your child attends or attended last, or where you work. Its name stands on every report card and certificate. Report a lost device, a password that others know, or a record in the wrong hands to them at once, and never in public or on social media.',
    ],
  ],
};
