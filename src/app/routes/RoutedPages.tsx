import { useRoutes } from 'react-router';
import { routeTable } from './routeTable';

/** Every page but the sign-in. */
export const RoutedPages = () => useRoutes(routeTable);
