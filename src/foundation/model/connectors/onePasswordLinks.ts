const LONGEST_APP_LINK = 4096;

/**
 * The request that a link into the 1Password app is about; null for any other link. Links can make the app do other
 * things, too, and none of them may be asked for here.
 */
export function accessRequestReferenceOf(appLink: string): string | null {
  if (appLink.length > LONGEST_APP_LINK || !appLink.startsWith('onepassword://')) return null;
  const url = URL.parse(appLink);
  if (!url) return null;
  const name = 'access_request_reference';
  return url.searchParams.get(name) || new URLSearchParams(url.hash.slice(1)).get(name) || null;
}
