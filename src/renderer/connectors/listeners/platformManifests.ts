/** How a platform that routines can listen on presents itself. Without one, it can't be connected here. */
export interface PlatformManifest {
  displayName: string;
  iconId: string;
}

const manifests: Readonly<Record<string, PlatformManifest>> = {
  slack: { displayName: 'Slack', iconId: 'slack' },
  linear: { displayName: 'Linear', iconId: 'linear' },
  sentry: { displayName: 'Sentry', iconId: 'sentry' },
  pagerduty: { displayName: 'PagerDuty', iconId: 'pagerduty' },
};

export const platformManifestOf = (platform: string): PlatformManifest | undefined =>
  Object.hasOwn(manifests, platform) ? manifests[platform] : undefined;
