// Pages under test have the sizes that users see: without them a dialog grows out of the window.
import './index.css';
