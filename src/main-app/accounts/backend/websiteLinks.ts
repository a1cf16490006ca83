export interface WebsiteLink {
  url: string;
  /** The deployment's own. */
  websiteUrl: string;
  commercialWebsiteUrl: string;
}

/** The pages that every deployment's website has. */
const SHARED_PAGES = /^\/(?:dashboard|settings|loginDeepControl)(?:\/|$)/;

/** A link from the backend may point at the public website, where a tenant's users have no account. */
export function rewriteCommercialWebsiteUrl({ url, websiteUrl, commercialWebsiteUrl }: WebsiteLink): string {
  if (websiteUrl === commercialWebsiteUrl) return url;
  const [link, website, commercial] = [url, websiteUrl, commercialWebsiteUrl].map((text) => URL.parse(text));
  if (!link || !website || !commercial) return url;
  const host = commercial.hostname.replace(/^www\./, '');
  const isOurs =
    link.protocol === 'https:' &&
    (link.hostname === host || link.hostname === `www.${host}`) &&
    link.port === '' &&
    link.username === '' &&
    link.password === '' &&
    SHARED_PAGES.test(link.pathname);
  return isOurs ? new URL(link.pathname + link.search + link.hash, website).href : url;
}
