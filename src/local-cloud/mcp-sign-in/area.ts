import type { CloudArea, CloudParts } from '../parts.ts';
import { bankMethods } from './bankMethods.ts';
import { createConsents } from './consents.ts';
import { preferenceMethods } from './preferenceMethods.ts';
import { resourcePaths } from './resourcePaths.ts';
import { tailnetMethods } from './tailnetMethods.ts';
import { signInMethods } from './signInMethods.ts';

/** Where people sign in to connectors and banks, and what they let their Bots do there. */
export function mcpSignInArea(parts: CloudParts): CloudArea {
  const consents = createConsents(parts);
  return {
    methods: [
      signInMethods(parts, consents),
      bankMethods(consents),
      tailnetMethods(consents),
      ...preferenceMethods(parts),
    ],
    paths: { ...consents.paths, ...resourcePaths(parts) },
  };
}
