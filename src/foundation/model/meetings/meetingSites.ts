const names = {
  'google-meet': 'Google Meet',
  zoom: 'Zoom',
  'microsoft-teams': 'Microsoft Teams',
};

export type MeetingSite = keyof typeof names;

const HOSTS: readonly (readonly [RegExp, MeetingSite])[] = [
  [/^meet\.google\.com$/, 'google-meet'],
  [/^teams\.(?:microsoft|live)\.com$/, 'microsoft-teams'],
  [/^(?:.+\.)?zoom\.us$/, 'zoom'],
];

const siteOf = (hostname: string): MeetingSite | null =>
  HOSTS.find(([pattern]) => pattern.test(hostname.toLowerCase()))?.[1] ?? null;

/** The services whose meetings Bots can join. Their names are the same in every language. */
export const MeetingSites = {
  names,
  /** By the backend's name for each. */
  providerNames: new Map([
    ['GOOGLE_MEET', names['google-meet']],
    ['ZOOM', names.zoom],
    ['MICROSOFT_TEAMS', names['microsoft-teams']],
  ]),
  siteOf,
  nameOf(link: string): string | null {
    const site = siteOf(URL.parse(link)?.hostname ?? '');
    return site && names[site];
  },
};
