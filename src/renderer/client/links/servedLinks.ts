import type { AppLink } from '../../../foundation/deeplink/appLinks.ts';

/** The system's browser returns to the app through these links. */
const ANSWERS: readonly AppLink['route'][] = [
  'github-connect-callback',
  'gitlab-connect-callback',
  'bitbucket-connect-callback',
  'azure-devops-connect-callback',
  'onepassword-oauth-callback',
  'onepassword-approval-callback',
];

/** Whether the link leads anywhere from within this app. One that doesn't must not look as if it could be pressed. */
export const isServedLink = ({ route }: AppLink): boolean => route !== 'open' && !ANSWERS.includes(route);
