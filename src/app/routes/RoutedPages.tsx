import { useRoutes } from 'react-router';
import { routeTable } from './routeTable';

export { loadShell } from './WorkspaceRoute';

/** Every page but the sign-in. */
export const RoutedPages = () => useRoutes(routeTable);
