import { escapeMarkup } from '../../foundation/escapeMarkup.ts';
import type { LoginRequest } from './logins.ts';

const clover =
  'M89.4 53.5C90 55.9 92.2 58.7 92.6 61.4C93 64.1 92.7 67 91.9 69.5C91.1 72.1 89.7 74.6 87.9 76.5C86.1 78.5 83.7 80.2 81.2 81.2C78.6 82.1 75.1 81.6 72.7 82.4C70.3 83.2 68.6 84.2 66.7 85.9C64.9 87.6 63.5 90.9 61.4 92.6C59.3 94.3 56.6 95.5 54 96.1C51.5 96.6 48.5 96.6 46 96.1C43.4 95.5 40.7 94.3 38.6 92.6C36.5 90.9 35.1 87.6 33.3 85.9C31.4 84.2 29.7 83.2 27.3 82.4C24.9 81.6 21.4 82.1 18.8 81.2C16.3 80.2 13.9 78.5 12.1 76.5C10.3 74.6 8.9 72.1 8.1 69.5C7.3 67 7 64.1 7.4 61.4C7.8 58.7 10 55.9 10.6 53.5C11.1 51 11.1 49 10.6 46.5C10 44.1 7.8 41.3 7.4 38.6C7 35.9 7.3 33 8.1 30.5C8.9 27.9 10.3 25.4 12.1 23.5C13.9 21.5 16.3 19.8 18.8 18.8C21.4 17.9 24.9 18.4 27.3 17.6C29.7 16.8 31.4 15.8 33.3 14.1C35.1 12.4 36.5 9.1 38.6 7.4C40.7 5.7 43.4 4.5 46 3.9C48.5 3.4 51.5 3.4 54 3.9C56.6 4.5 59.3 5.7 61.4 7.4C63.5 9.1 64.9 12.4 66.7 14.1C68.6 15.8 70.3 16.8 72.7 17.6C75.1 18.4 78.6 17.9 81.2 18.8C83.7 19.8 86.1 21.5 87.9 23.5C89.7 25.4 91.1 27.9 91.9 30.5C92.7 33 93 35.9 92.6 38.6C92.2 41.3 90 44.1 89.4 46.5C88.9 49 88.9 51 89.4 53.5Z';
const happyEyes = 'M29.5 54C31.5 43.5 43 43.5 45 54M55 54C57 43.5 68.5 43.5 70.5 54';

export function approvalPage(login: LoginRequest, email: string): string {
  return page({
    title: 'Sign in to Orvo Bot',
    lead: 'The app on this computer would like to use your account.',
    form: `<form method="post">
      <input type="hidden" name="uuid" value="${escapeMarkup(login.uuid)}">
      <input type="hidden" name="challenge" value="${escapeMarkup(login.challenge)}">
      <label>Account<input type="email" name="email" value="${escapeMarkup(email)}" required></label>
      <button>Approve</button>
    </form>`,
    footer: 'Didn’t just press “Sign in” in Orvo Bot? Then close this page.',
  });
}

export const approvedPage = (email: string): string =>
  page({
    title: 'You’re signed in',
    lead: `Orvo Bot now uses ${escapeMarkup(email)}. You can close this page.`,
  });

export const brokenLinkPage = (): string =>
  page({
    title: 'This link isn’t complete',
    lead: 'Go back to Orvo Bot and press “Sign in” again.',
  });

export const otherUserPage = (): string =>
  page({
    title: 'This cloud belongs to somebody else',
    lead: 'Only the user of this computer who started it can sign in here.',
  });

/**
 * A form for `page` whose hidden field is filled from the part of the address after the "#". Its buttons appear only
 * then: pressed earlier, they would send nothing along.
 */
export const formFromFragment = (field: string, buttons: string): string => `<form method="post">
      <input type="hidden" name="${field}">
      <script src="/fieldsFromFragment.js"></script>
      ${buttons}
    </form>`;

export const approveOrRefuse = `<button name="answer" value="approve">Approve</button>
      <button name="answer" value="refuse">Refuse</button>`;

/** `lead` and `form` are HTML. */
export function page({
  title,
  lead,
  form = '',
  footer = '',
}: Record<'title' | 'lead', string> & PageExtras): string {
  return `<!doctype html>
<html lang="en">
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>${title}</title>
  <link rel="stylesheet" href="/loginPage.css">
</head>
<body>
  <main>
    <svg viewBox="0 0 100 100" aria-hidden="true">
      <radialGradient id="light" cx=".34" cy=".16" r=".95"><stop stop-color="#fff" stop-opacity=".34"/><stop offset=".5" stop-color="#fff" stop-opacity="0"/><stop offset=".5" stop-opacity="0"/><stop offset="1" stop-opacity=".2"/></radialGradient>
      <path fill="currentColor" d="${clover}"/>
      <path fill="url(#light)" d="${clover}"/>
      <path fill="none" stroke="#1a1a1e" stroke-width="7" stroke-linecap="round" d="${happyEyes}"/>
    </svg>
    <h1>${title}</h1>
    <p class="lead">${lead}</p>
    ${form}
  </main>
  <footer>${footer}</footer>
</body>
</html>`;
}

interface PageExtras {
  form?: string;
  footer?: string;
}
