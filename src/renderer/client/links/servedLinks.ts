import type { AppLink } from '../../../foundation/deeplink/appLinks.ts';

const SERVED_ROUTES: readonly AppLink['route'][] = [
  'agent',
  'agent-invite',
  'prompt',
  'settings',
  'sidebar',
  'thread',
  'task',
  'create-team-bot',
  'bot-template',
  'marketplace',
  'plugin-add',
  'plugin-native',
  'vault',
  'texting',
  'messages',
];

/** Whether the link leads anywhere in this app. One that doesn't must not look as if it could be pressed. */
export const isServedLink = ({ route }: AppLink): boolean => SERVED_ROUTES.includes(route);
