import division from '../../public/division-seal.jpg?inline';
import school from '../../public/school-seal.png?inline';

/** As text: a seal must stand on papers that are printed or photographed without connection. */
export const sealImages = { division, school };
