import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  disabledByEnv: 'Updates are disabled by TAMB_DISABLE_UPDATES',
  disabledInLab: 'Orvo Bot Lab is a one-off test build and never auto-updates',
  disabledInDev: 'Updates are disabled in dev builds',
  unsupported: 'Orvo Bot can’t update itself on this system.',
  byPackageManager:
    'Updates come from the system package manager. A new release can take a day to appear there.',

  checking: 'Checking for updates…',
  available: 'Orvo Bot {0} is available',
  downloading: 'Downloading Orvo Bot {0}…',
  downloadingPart: 'Downloading Orvo Bot {0}… ({1})',
  preparing: 'Preparing Orvo Bot {0}…',
  ready: 'Orvo Bot {0} is ready. Restart to apply.',
  readyDespite: '{failureMessage} Orvo Bot {0} is still ready. Restart to apply.',
  moveRequired: 'Move Orvo Bot to Applications to update',
  upToDate: "You're up to date",
  fromPackageManager: 'Orvo Bot {0} is available. Update through the system package manager.',

  failed: 'Something went wrong while checking for updates. Try again.',
  fetchFailed: "Couldn't check for updates. Check your connection and try again.",
  malformed: 'The update server returned an invalid response. Try again later.',
  httpStatus: 'The update server returned HTTP {0}. Try again later.',
  applyUnsupported: "The downloaded update can't be applied on this platform.",
  installerUnavailable: "The downloaded update can't be installed on this platform.",
  signatureInvalid: "The downloaded update couldn't be verified and wasn't installed.",
  stagingFailed: "The downloaded update couldn't be prepared. Check for updates to try again.",
  stagingTimeout: 'Orvo Bot {0} took too long to prepare. Check for updates to try again.',

  restartTitle: 'Update ready',
  restartDetail:
    'Restart to finish installing Orvo Bot {version}. Your Bots and work will be right where you left them.',
  terms: 'By updating, you agree to the <0>terms of service</0>.',
  update: { text: 'Update', context: 'installs a new version of the app' },
  restarting: 'Restarting…',
  notNow: 'Not now',
  notReady: 'The update isn’t ready yet. Try again in a moment.',
  userBusy:
    'A restart would cut off a call, a dictation or what you’re sending or saving. Update when that’s done.',
  superseded: 'A newer update is available. Try again to install that one.',
  noInstaller: 'The update has to be prepared again. Check for updates, then restart.',
  restartFailed: "Couldn't restart. Try again.",

  pillPreparing: { text: 'Preparing', context: 'an update of the app' },
  pillMove: 'Move app',
  moveAndRestart: 'Move and Restart',

  updates: 'Updates',
  checkForUpdates: 'Check for Updates',
  restartToUpdate: 'Restart to Update',
  restartAfterComputer: 'Restart to Update Once Your Computer Is Ready',

  version: 'Version {version}',
  copyVersion: 'Copy version',
  restartToApply: 'Restart to Apply',
  trackManaged: 'Update access is managed by internal release-track policy. <0>Open Statsig config</0>',
  trackFollowed: 'Updates follow the {0, select, stable {Stable} nightly {Nightly} other {Dogfood}} track',
  stable: { text: 'Stable', context: 'releases of the app' },
  nightly: { text: 'Nightly', context: 'releases of the app' },
  dogfood: { text: 'Dogfood', context: 'releases of the app' },
  notSaved: "Couldn't save. Try again.",
  statusUnread: 'Couldn’t load the update status',
  download: 'Download Orvo Bot',
  downloadFile: 'Download the {extension} file',
});
