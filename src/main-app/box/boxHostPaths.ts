import { HOUR_MS } from '../../foundation/timing/durations.ts';

const channel = '/tmp/tamb-supervisor';
const data = '/home/box/tamb-data';
const root = '/opt/tamb';
const host = `${root}/tamb-host`;
const extension = `${root}/onepassword-extension`;

/**
 * Paths inside the box. Its own software uses them too, so none may change. A `.part` is written first, then renamed.
 */
export const BOX_SUPERVISOR_PATHS = {
  channelFolder: channel,
  command: `${channel}/command.json`,
  commandPart: `${channel}/command.json.part`,
  status: `${channel}/status.json`,
  acksFolder: `${channel}/acks`,
  incomingBundle: `${channel}/incoming-host-bundle.tgz`,
  incomingBundlePart: `${channel}/incoming-host-bundle.tgz.part`,
  desktopHealth: `${channel}/desktop-health.json`,
  dataFolder: data,
  upgradeRecord: `${data}/.tamb-host-upgrade.json`,
  installRoot: root,
  hostFolder: host,
  hostMain: `${host}/host-main.js`,
  hostVersion: `${host}/version`,
  extensionFolder: extension,
  extensionId: `${extension}/tamb-onepassword-extension.id`,
  extensionUpdate: `${extension}/tamb-onepassword-extension-update.xml`,
} as const;

/** The box's host software, as it is released. */
export const HOST_BUNDLE = {
  name: 'tamb-host-bundle',
  tracks: ['latest', 'stable', 'dogfood'],
  defaultTrack: 'latest',
  periodMs: 6 * HOUR_MS,
} as const;
export type HostReleaseTrack = (typeof HOST_BUNDLE.tracks)[number];

/** Tracks of one group get the same bundles. */
export const releaseGroupOf = (track: HostReleaseTrack): 'early' | 'settled' =>
  track === 'latest' || track === 'dogfood' ? 'early' : 'settled';
