import { join } from 'node:path';

/** Where local development tools find the access token that the host lends them. */
export const getHostTokenPath = (userDataPath: string): string => join(userDataPath, 'host-token.json');
