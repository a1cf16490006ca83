import { pathOf } from '../mcp/roads.ts';
import type { CloudParts } from '../parts.ts';
import type { CallHandler } from '../serving/desk.ts';
import { answerJson } from '../serving/loopback.ts';

/** Where the sample server says how to sign in to it. */
export const resourcePaths = ({ backendUrl }: Pick<CloudParts, 'backendUrl'>): Record<string, CallHandler> =>
  Object.fromEntries(
    (['open', 'locked', 'events'] as const).map((road) => [
      `/.well-known/oauth-protected-resource${pathOf(road)}`,
      (_, response, note) => {
        note();
        answerJson(response, 200, {
          resource: `${backendUrl()}${pathOf(road)}`,
          authorization_servers: [backendUrl()],
        });
      },
    ]),
  );
