/**
 * Turns comma-separated text into the lists of names from which the demo people are put together.
 * The split takes the spaces and line breaks around a comma with it, so a list can run over
 * several lines while a name such as De la Peña keeps its inner spaces. A comma at the end would
 * add an empty name. Elsewhere names are picked by position, so a change in order or length gives
 * other people other names.
 */
const words = (text: string) => text.trim().split(/\s*,\s*/);

/**
 * Added teachers take their last name and their middle name from here with different steps,
 * wrapped at the list's length. Index 0 gives Agbayani with the middle name Abalos. The two
 * positions differ by 6 × index + 2, so with 135 names, a multiple of 3, a teacher never gets the
 * same name twice. Another length can break that.
 */
export const lastNames = words(`
  Abad, Abalos, Abella, Agbayani, Aguilar, Alcantara, Alvarez, Andrada, Aquino, Arellano, Asuncion, Atienza,
  Bacani, Balagtas, Baluyot, Banaag, Batungbakal, Bautista, Belmonte, Bernardo, Bondoc, Buenaventura, Bulaong,
  Cabrera, Calingasan, Camacho, Capili, Castillo, Catacutan, Cayabyab, Concepcion, Coronel, Cruz, Cuevas,
  Dacanay, Dagohoy, Dalisay, David, De Castro, De Guzman, De la Peña, De Leon, De los Santos, De Vera, Del Mundo,
  Del Rosario, Dela Cruz, Dela Torre, Dimaano, Dimaculangan, Dimalanta, Domingo, Ebreo, Encarnacion, Enriquez,
  Esguerra, Espiritu, Evangelista, Fajardo, Ferrer, Flores, Francisco, Galang, Garcia, Gatchalian, Gatdula,
  Guevarra, Hernandez, Ilagan, Javier, Katigbak, Lacson, Lagman, Lapuz, Liwanag, Lontoc, Lopez, Lumibao, Macalintal,
  Macapagal, Madrigal, Magbanua, Magsino, Malabanan, Manalo, Manansala, Mangubat, Maranan, Marasigan, Mendoza,
  Mercado, Miranda, Natividad, Navarro, Nepomuceno, Ocampo, Padilla, Pagaduan, Panganiban, Pangilinan, Pascual,
  Pineda, Quiambao, Quizon, Ramirez, Ramos, Reyes, Rivera, Robles, Rosales, Salazar, Salonga, San Juan, Santiago,
  Santos, Sarmiento, Silang, Soriano, Sumulong, Tanglao, Tayag, Tiongson, Tolentino, Torres, Tumbaga, Umali,
  Valdez, Valencia, Velasco, Vergara, Villafuerte, Villanueva, Yambao, Yap, Zamora`);

/**
 * The added teachers use the first 60 positions alone: teacher 4 takes position 28, Ethan. Names
 * may be added at the end without renaming them, but one inserted earlier shifts the rest.
 */
export const boyNames = words(`
  Aaron James, Adrian, Aldrin, Alexis Jay, Alfonso, Andrei, Angelo, Anthony, Arjay, Arvin, Axl John, Benedict,
  Bryan, Carl Justin, Cedric, Christian Jake, Clarence, Cyrus, Daniel, Dave Emmanuel, Denmark, Dominic, Earl Vincent,
  Edgar, Eduardo Miguel, Elijah, Emmanuel, Enzo Gabriel, Ethan, Francis, Gabriel, Gian Carlo, Harold, Ian Christopher,
  Isaiah, Ivan, Jacob, Jairus, James Patrick, Jan Michael, Jayson, Jericho, Jerome, John Carlo, John Lloyd, John Mark,
  John Michael, John Paul, John Rey, Joshua, Juan Antonio, Justin, Karl Andrew, Kenneth, Kevin, Kian, Kyle Adrian,
  Lance, Lorenzo, Luis Gabriel, Marc Joseph, Mark Anthony, Mark Jayson, Marvin, Matthew, Miguel Antonio, Nathaniel,
  Neil Patrick, Nico, Noel, Paolo, Patrick, Paul Andrei, Prince Jeric, Rafael, Ralph Lawrence, Raymond, Renz, Rhian Jay,
  Rodrigo, Romeo, Ryan, Samuel, Sean Kyle, Sebastian, Simon, Steven, Tristan, Vincent, Vladimir, Wilfred, Xander, Zion`);

/**
 * The first 60 positions serve the added teachers here too: teacher 1 takes position 7, Angel.
 * Althea and Althea Nicole are two separate entries, as a space does not divide names. The full
 * stop in Ma. Cristina is kept as well.
 */
export const girlNames = words(`
  Abigail, Aira Mae, Alessandra, Althea, Althea Nicole, Alyssa, Andrea, Angel, Angela Mae, Angelica, Angeline,
  Ashley Nicole, Athena, Bea, Bernadette, Bianca, Camille, Carla Mae, Cassandra, Catherine, Charlene, Chloe, Christine Joy,
  Claire, Clarisse, Crystal Jane, Czarina, Danica, Daniela, Denise, Diana Rose, Divine Grace, Elaine, Ella Mae, Erica,
  Erika Joy, Faith, Francine, Francesca, Gabrielle, Giselle, Glaiza, Hannah, Hazel Ann, Heart, Ivy, Janelle, Janine,
  Jasmine, Jazmine Claire, Jessa Mae, Jillian, Joanna Marie, Joyce Ann, Julia, Karen, Karyl, Kate Ashley, Katrina, Kimberly,
  Kristine Mae, Kyla, Lara, Leah, Liezel, Lovely Joy, Lyka, Ma. Cristina, Maria Angelica, Maria Clara, Maria Isabel,
  Mariel, Marinella, Mary Ann, Mary Grace, Mary Joy, Mikaela, Mutya, Nathalie, Nicole, Patricia, Precious, Princess Ann,
  Queenie, Rachel Ann, Rhea, Rica Mae, Samantha, Shaira, Sheena, Sofia, Sophia Anne, Stephanie, Trisha, Venice, Vianca, Yna,
  Ysabelle, Zyra`);

/** Names that test the width of a column and the patience of a form. */
export const longBoyNames = words(
  'Maximilian Alejandro Emmanuel, Juan Sebastian Crisostomo, Francisco Bonifacio Miguel',
);
/**
 * Three names of several words each, not a list of single words: the commas alone divide them.
 * They stand apart from the ordinary names, so that a long one appears where it is asked for and
 * not by chance.
 */
export const longGirlNames = words(
  'Maria Concepcion Esperanza, Ma. Theresa Bernadette Anne, Princess Alexandria Gwyneth, Maria Luisa Immaculada',
);

/**
 * No name here is also in the list for girls, so a mother and a daughter drawn from the two lists
 * can't have the same full first name. Keep it so when adding one.
 */
export const motherNames = words(`
  Amelia, Analyn, Annabelle, Arlene, Cecilia, Charito, Cherry, Corazon, Cristina, Divina, Edna, Eleanor, Elvira, Emelita,
  Evangeline, Fe, Gemma, Gina, Gloria, Grace, Imelda, Irene, Jennifer, Jocelyn, Josephine, Leonora, Liza, Lolita, Lorna,
  Lourdes, Luzviminda, Maricel, Maricar, Marites, Marivic, Melanie, Michelle, Milagros, Myrna, Nenita, Nora, Rhodora,
  Rosalinda, Rosario, Rowena, Sheryl, Sonia, Susan, Teresita, Vilma, Virginia, Wilma, Yolanda, Zenaida`);

/**
 * Apart from the names for boys in the same way. Bernardo and Domingo are also last names, so a
 * father may carry one of them twice.
 */
export const fatherNames = words(`
  Alberto, Alejandro, Alfredo, Allan, Antonio, Armando, Arnel, Arturo, Benjamin, Bernardo, Bonifacio, Cesar, Crisanto,
  Danilo, Dennis, Dindo, Domingo, Edgardo, Edwin, Efren, Elmer, Emilio, Ernesto, Federico, Felix, Ferdinand, Florante,
  Gerardo, Gilbert, Gregorio, Isagani, Jaime, Joel, Jose, Leonardo, Lito, Manuel, Mario, Melchor, Nestor, Norberto,
  Orlando, Pablito, Ramon, Reynaldo, Ricardo, Roberto, Rodel, Rogelio, Rolando, Ruben, Salvador, Teodoro, Virgilio, Wilfredo`);
