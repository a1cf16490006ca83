import { pngOf } from '../pictures/pngOf.ts';
import type { Response } from '../serving/loopback.ts';
import { siteIcon } from './artworks.ts';
import { type MadeUpPage, type MadeUpSite, sites } from './pages.ts';

export const SITES_PATH = '/sites/';

/** Stands in for the web: `/sites/paths.example.test/coast` is `https://paths.example.test/coast`. */
export async function answerSite({ pathname, searchParams }: URL, response: Response): Promise<void> {
  const send = (status: number, type: string, body: string | Buffer) =>
    void response.writeHead(status, { 'content-type': type, 'content-security-policy': 'sandbox' }).end(body);
  const [, label = '', path = ''] = /^\/sites\/([\w-]+)\.example\.test(\/.*)$/.exec(pathname) ?? [];
  const site = Object.hasOwn(sites, label) ? sites[label] : undefined;
  const page = site?.pages[path];

  if (site && path === '/favicon.ico') send(200, 'image/png', await pngOf(siteIcon(site.name, site.color)));
  else if (page?.picture && searchParams.has('picture')) send(200, 'image/png', await pngOf(page.picture));
  else if (site && page) send(200, 'text/html; charset=utf-8', htmlOf(site, page));
  else send(404, 'text/plain', 'No such page.');
}

const htmlOf = (site: MadeUpSite, { title, description, picture }: MadeUpPage) => `<!doctype html>
<title>${title} | ${site.name}</title>
<meta property="og:title" content="${title}">
<meta property="og:site_name" content="${site.name}">
<meta name="description" content="${description}">
${picture ? '<meta property="og:image" content="?picture">' : ''}
<link rel="icon" href="/favicon.ico">
<h1>${title}</h1>
<p>${description}</p>`;
