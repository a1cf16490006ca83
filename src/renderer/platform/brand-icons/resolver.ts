import { builtinIconIds } from './builtinIcons.ts';

export interface IconReference {
  /** An icon that comes with the app. */
  iconId?: string | undefined;
  /** The address of a logo. */
  iconUrl?: string | undefined;
}

export interface NamedIconSource extends IconReference {
  name: string;
  displayName?: string | undefined;
}

export type ResolveIcon = (name: string, url?: string) => IconReference | undefined;

/** Shorter beginnings say nothing: many names begin with "my" or "the". */
const leastPrefix = 4;

const normalized = (name: string) => name.toLowerCase().replaceAll(/[^a-z0-9]/g, '');

/** Other names of icons that come with the app. */
const aliases: Readonly<Record<string, string>> = {
  gcal: 'googlecalendar',
  googlemail: 'gmail',
  googlecal: 'googlecalendar',
  gdrive: 'googledrive',
  msteams: 'microsoftteams',
  files: 'filesystem',
  browser: 'playwright',
};

/** The brand's name and the domain are the same word, unless an entry says otherwise. */
const domains: ReadonlyMap<string, string> = new Map([
  ...`airtable algolia asana atlassian basecamp bitwarden box brex buffer clickup cloudflare coda confluence
  databricks digitalocean discord dropbox figma github gitlab godaddy google greenhouse helpscout hubspot intercom
  linear loom mailchimp mailgun make miro mixpanel mongodb netlify notion odoo pagerduty picsart planetscale posthog
  postman quickbooks railway render replit resend semrush shopify slack snowflake square stripe supabase tailscale
  telegram todoist trello unity upwork vercel webflow whatsapp wix wordpress youtube zendesk zoom`
    .split(/\s+/)
    .map((id): [string, string] => [`${id}.com`, id]),
  ['linear.app', 'linear'],
  ['notion.so', 'notion'],
  ['sentry.io', 'sentry'],
  ['neon.tech', 'neon'],
  ['snowflakecomputing.com', 'snowflake'],
  ['supabase.co', 'supabase'],
  ['telegram.org', 'telegram'],
  ['atlassian.net', 'atlassian'],
  ['mail.google.com', 'gmail'],
  ['calendar.google.com', 'googlecalendar'],
  ['drive.google.com', 'googledrive'],
  ['docs.google.com', 'googledocs'],
]);

/** Finds the icon of a server or a tool by its name or address. Of two servers with one name, the first counts. */
export function createBrandIconResolver(sources: readonly NamedIconSource[]): ResolveIcon {
  const byName = new Map<string, IconReference>();
  const byNormalizedName = new Map<string, IconReference>();
  const add = (name: string | undefined, icon: IconReference) => {
    const key = normalized(name ?? '');
    if (key !== '' && !byNormalizedName.has(key)) byNormalizedName.set(key, icon);
  };

  for (const { name, displayName, iconId, iconUrl } of sources) {
    if (!iconId && !iconUrl) continue;
    const icon = { iconId, iconUrl };
    if (!byName.has(name)) byName.set(name, icon);
    add(name, icon);
    add(displayName, icon);
  }
  for (const iconId of builtinIconIds()) add(iconId, { iconId });
  for (const [alias, iconId] of Object.entries(aliases)) add(alias, { iconId });

  return (name, url) => {
    const key = normalized(name);
    return (
      byName.get(name) ??
      byNormalizedName.get(key) ??
      iconOfSite(url) ??
      longestBeginning(byNormalizedName, key)
    );
  };
}

/** The icon of a brand that comes with the app, by an address or host of its site. */
export function iconOfSite(url: string | undefined): IconReference | undefined {
  const host =
    url === undefined ? undefined : URL.parse(url.includes('://') ? url : `https://${url}`)?.hostname;
  if (!host) return undefined;
  const exact = domains.get(host);
  const iconId = exact ?? [...domains].find(([domain]) => host.endsWith(`.${domain}`))?.[1];
  return iconId === undefined ? undefined : { iconId };
}

function longestBeginning(
  icons: ReadonlyMap<string, IconReference>,
  name: string,
): IconReference | undefined {
  for (let length = name.length; length >= leastPrefix; length--) {
    const icon = icons.get(name.slice(0, length));
    if (icon) return icon;
  }
  return undefined;
}
