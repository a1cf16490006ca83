import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { loginPagePath } from '../../contracts/host/backendWire.ts';
import { photoAt } from '../account/profile.ts';
import { mapTileAt } from '../pictures/mapTile.ts';
import { pictureAt } from '../pictures/pictures.ts';
import type { CallHandler } from '../serving/desk.ts';
import { readText, type Response } from '../serving/loopback.ts';
import { answerSite, SITES_PATH } from '../sites/answerSite.ts';
import type { Accounts } from '../world/accounts.ts';
import { approvalPage, approvedPage, brokenLinkPage, otherUserPage } from './loginPage.ts';
import type { Logins } from './logins.ts';
import { comesFromSameUser } from '../../foundation/network/sameUser.ts';

/** The account that the page offers first. */
export const firstEmail = 'ada.lovelace@example.test';

/** HTML by path. `posted` holds the fields of a form that was sent. */
export type WebsitePages = Record<string, (posted: URLSearchParams | null) => string>;

const files: Record<string, { path: string; type: string }> = {
  '/loginPage.css': { path: 'loginPage.css', type: 'text/css' },
  '/fieldsFromFragment.js': { path: 'fieldsFromFragment.js', type: 'text/javascript' },
  // The page uses the app's own typeface.
  '/figtree.woff2': {
    path: '../../renderer/platform/theme/fonts/figtree-latin-wght-normal.woff2',
    type: 'font/woff2',
  },
};

/** The page on which the user allows an app to sign in, the areas' pages, and the accounts' photos and the cards' pictures. */
export function createWebsiteHandler({
  logins,
  accounts,
  pages,
}: {
  logins: Logins;
  accounts: Accounts;
  pages: WebsitePages;
}): CallHandler {
  return async (request, response, note) => {
    const url = new URL(request.url ?? '/', 'http://website');
    if (url.pathname.startsWith(SITES_PATH)) {
      note();
      return answerSite(url, response);
    }
    const file = files[url.pathname];
    if (file) return answerFile(response, file);
    const tile = await mapTileAt(url.pathname);
    if (tile)
      return void response
        .writeHead(200, { 'content-type': 'image/png', 'cache-control': 'max-age=3600' })
        .end(tile);
    const photo = photoAt(url.pathname, accounts) ?? (await pictureAt(url));
    // Whatever was uploaded, it never runs as a page of this site.
    if (photo)
      return void response
        .writeHead(200, { 'content-type': photo.contentType, 'content-security-policy': 'sandbox' })
        .end(photo.bytes);

    // This page lets its user into any account, and every user of the computer can reach the port.
    if (!(await comesFromSameUser(request.socket))) return answerPage(response, 403, otherUserPage());

    const isApproval = request.method === 'POST';
    const fields = isApproval ? new URLSearchParams(await readText(request)) : url.searchParams;
    note({ body: Object.fromEntries(fields) });
    const areaPage = pages[url.pathname];
    if (areaPage) return answerPage(response, 200, areaPage(isApproval ? fields : null));
    if (url.pathname !== loginPagePath) return answerPage(response, 404, brokenLinkPage());
    const login = { uuid: fields.get('uuid') ?? '', challenge: fields.get('challenge') ?? '' };
    if (login.uuid === '' || login.challenge === '') return answerPage(response, 400, brokenLinkPage());
    if (!isApproval) return answerPage(response, 200, approvalPage(login, firstEmail));
    const email = fields.get('email') || firstEmail;
    logins.approve(login, { email });
    answerPage(response, 200, approvedPage(email));
  };
}

function answerPage(response: Response, status: number, html: string): void {
  response.writeHead(status, {
    'content-type': 'text/html; charset=utf-8',
    'content-security-policy':
      "default-src 'none'; script-src 'self'; style-src 'self'; font-src 'self'; form-action 'self'; frame-ancestors 'none'",
    // Under "no-referrer" the form would be posted with the origin "null", which is refused.
    'referrer-policy': 'same-origin',
  });
  response.end(html);
}

async function answerFile(response: Response, file: { path: string; type: string }): Promise<void> {
  const content = await readFile(join(import.meta.dirname, file.path)).catch(() => null);
  response.writeHead(content ? 200 : 404, { 'content-type': file.type, 'cache-control': 'max-age=600' });
  response.end(content ?? undefined);
}
