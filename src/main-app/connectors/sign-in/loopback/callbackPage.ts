import { escapeMarkup } from '../../../../foundation/escapeMarkup.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { localeDirectionOf } from '../../../../foundation/model/settings/locales.ts';

export interface PageLink {
  url: string;
  label: string;
}

export interface CallbackPage {
  title: string;
  message: string;
  steps?: readonly string[];
  hint?: string | undefined;
  link?: PageLink | undefined;
  /** Sends the browser on to the link by itself. */
  followsLink?: boolean;
  followUp?: { message: string; hint: string; link: PageLink };
}

const STYLE = `
:root { color-scheme: light dark; font: 15px/24px system-ui, sans-serif; }
body { display: grid; place-items: center; min-height: 100vh; margin: 0; padding: 24px; box-sizing: border-box;
  background: light-dark(#fbfaf8, #141414); color: light-dark(#141210, #f0f0f0); text-align: center; }
main { max-width: 480px; overflow-wrap: anywhere; text-wrap: pretty; }
h1 { margin: 0; font-size: 24px; line-height: 32px; font-weight: 600; letter-spacing: -0.02em; text-wrap: balance; }
p, ul { margin: 8px 0 0; color: light-dark(#55524f, #b8b8b8); }
ul { padding-inline-start: 20px; text-align: start; }
section { margin-top: 32px; }
a { display: inline-block; margin-top: 24px; padding: 8px 20px; border-radius: 12px; font-size: 14px; font-weight: 500;
  background: light-dark(#2b6cbf, #599ce7); color: light-dark(#fff, #191c22); text-decoration: none; }
a:focus-visible { outline: 2px solid light-dark(#2b6cbf, #599ce7); outline-offset: 2px; }`;

/** Reads the address from the link, so that it never stands in a script. */
const FOLLOW_LINK = `setTimeout(() => location.assign(document.querySelector('a').href), 500);`;

/** What the browser shows at the end of a sign-in. Every text may come from the identity provider. */
export function renderOAuthCallbackPage(
  { title, message, steps = [], hint, link, followsLink = false, followUp }: CallbackPage,
  { locale, nonce }: Pick<Texts, 'locale'> & { nonce: string },
): string {
  const paragraph = (text?: string) => (text ? `<p>${escapeMarkup(text)}</p>` : '');
  const anchor = (to?: PageLink) =>
    to ? `<a href="${escapeMarkup(to.url)}" rel="noreferrer">${escapeMarkup(to.label)}</a>` : '';
  const list = steps.map((step) => `<li>${escapeMarkup(step)}</li>`).join('');
  return `<!doctype html>
<html lang="${escapeMarkup(locale)}" dir="${localeDirectionOf(locale)}">
<head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeMarkup(title)}</title><style nonce="${nonce}">${STYLE}</style></head>
<body><main>
<h1>${escapeMarkup(message)}</h1>
${list && `<ul>${list}</ul>`}${paragraph(hint)}${anchor(link)}
${followUp ? `<section>${paragraph(followUp.message)}${paragraph(followUp.hint)}${anchor(followUp.link)}</section>` : ''}
</main>${followsLink && link ? `<script nonce="${nonce}">${FOLLOW_LINK}</script>` : ''}</body>
</html>`;
}

/** The address of the page holds the sign-in's code, so nothing may learn of it. */
export const callbackPageHeaders = (nonce: string) => ({
  'content-type': 'text/html; charset=utf-8',
  'content-security-policy': `default-src 'none'; style-src 'nonce-${nonce}'; script-src 'nonce-${nonce}'; base-uri 'none'; form-action 'none'; frame-ancestors 'none'`,
  'referrer-policy': 'no-referrer',
  'cache-control': 'no-store',
  'x-content-type-options': 'nosniff',
});
