import { randomBytes } from 'node:crypto';
import { escapeMarkup } from '../../../foundation/escapeMarkup.ts';
import { frameAllow } from '../../../foundation/frameAllow.ts';
import type { Guest } from '../../contract/guests.ts';
import type { HeaderEntry } from '../browser/protocol.ts';
import { APP_ORIGIN } from '../schemes/addresses.ts';
import type { PartitionRules } from './partitions.ts';

/**
 * A guest stands in a scriptless document of ours, with a site of its own. So the app's policy names no outside
 * site, and the guest's frame is credentialless: its storage is apart from the app's, and ends with the window's.
 */

/** No windows, dialogs or downloads, and no say in where the app's page goes. */
const SANDBOX = 'allow-scripts allow-same-origin allow-forms allow-pointer-lock';

/** All that a frame can be given without the browser asking the user in the app's name. */
const GRANTABLE = ['fullscreen', 'clipboard-write'];

export const frameFor = (url: string, { permits }: Pick<PartitionRules, 'permits'>): Guest['frame'] => ({
  src: `https://tamb-guest-${randomBytes(12).toString('hex')}.invalid/`,
  sandbox: SANDBOX,
  allow: frameAllow(...GRANTABLE.filter((kind) => permits(kind, url)).map((kind) => `${kind} *`)),
});

export function wrapperAnswer(url: string, { allow }: Guest['frame']) {
  const { href, origin } = new URL(url);
  // With only the guest's origin here, an outside link would lead to an error page before any judge hears of it.
  const policy = `default-src 'none'; style-src 'unsafe-inline'; frame-src https: ${origin}; frame-ancestors ${APP_ORIGIN}`;
  const html = `<!doctype html><meta charset="utf-8">
<style>iframe { position: fixed; inset: 0; width: 100%; height: 100%; border: 0 }</style>
<iframe credentialless sandbox="${SANDBOX}" allow="${allow}" src="${escapeMarkup(href)}"></iframe>`;
  const responseHeaders: HeaderEntry[] = [
    { name: 'content-type', value: 'text/html' },
    { name: 'content-security-policy', value: policy },
    { name: 'referrer-policy', value: 'no-referrer' },
    { name: 'cache-control', value: 'no-store' },
  ];
  return { responseCode: 200, responseHeaders, body: Buffer.from(html).toString('base64') };
}

/** A host that holds more than letters, digits, dots and dashes could add to the wrapper's policy. */
export const isGuestAddress = (url: string): boolean =>
  /^https?:\/\/(?:[\w.-]+|\[[\d:a-f]+\])(?::\d+)?$/.test(URL.parse(url)?.origin ?? '');
