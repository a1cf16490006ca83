import { createBrandIconResolver } from './resolver.ts';

/** The icons that come with the app, by any name under which people know a service. */
export const knownConnectorIcon = createBrandIconResolver([]);
