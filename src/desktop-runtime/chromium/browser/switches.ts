import { FOCUS_RULE_FEATURE } from '../../../foundation/frameAllow.ts';
import type { Facts } from '../../contract/facts.ts';

export interface BrowserChoices {
  profileFolder: string;
  isAccelerated: boolean;
  hasNetworkProcess: boolean;
  /** Opens a debugging port on loopback beside the pipe. */
  pagesPort: number | null;
}

/** What the browser must not do by itself, whatever its profile says. */
const quiet = [
  '--no-first-run',
  '--no-default-browser-check',
  '--no-service-autorun',
  '--hide-crash-restore-bubble',
  '--disable-background-networking',
  '--disable-breakpad',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-sync',
  // The browser has nothing to keep in the keyring, and would hold back all pages until the user has opened it.
  '--password-store=basic',
  // It calls outside hosts all the same, some of them past its proxy. Pages need no names: the gate resolves theirs.
  '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1, EXCLUDE localhost',
  '--gaia-url=https://nobody.invalid',
];

/** The browser reads only one list of unwanted features, and one of wanted ones. */
const unwantedFeatures = [
  'AutofillServerCommunication',
  'MediaRouter',
  'OptimizationHints',
  'Translate',
  // A process that waits for the next tab, which never comes.
  'SpareRendererForSitePerProcess',
  // Compiles each script anew, whether or not the last start has left its code.
  'BackgroundResourceFetch',
  // Keeps some 8 MB of freed memory for each window, and makes nothing here any faster.
  'PartitionAllocLargeThreadCacheSize',
];

/** Saves some 20 MB, and on Linux a process of its own isn't confined either. */
const NETWORK_IN_BROWSER = 'NetworkServiceInProcess2';

export function browserSwitches(facts: Facts, choices: BrowserChoices): string[] {
  const switches = [
    `--user-data-dir=${choices.profileFolder}`,
    '--remote-debugging-pipe',
    // Also keeps the browser alive once its last window has closed.
    '--no-startup-window',
    `--class=${facts.appName}`,
    ...quiet,
    `--disable-features=${unwantedFeatures.join(',')}`,
    // Else all dates are typed in the order of the browser's own language, which often is American.
    '--enable-blink-features=LangAttributeAwareFormControlUI',
    `--enable-features=${[FOCUS_RULE_FEATURE, ...(choices.hasNetworkProcess ? [] : [NETWORK_IN_BROWSER])].join(',')}`,
  ];
  if (facts.display === 'headless') switches.push('--headless');
  else switches.push(`--ozone-platform=${facts.display}`);
  if (!choices.isAccelerated) switches.push('--disable-gpu');
  if (choices.pagesPort !== null) {
    switches.push(`--remote-debugging-port=${choices.pagesPort}`);
    // While the browser holds back a frame, it drops all keys and clicks. People press again, a driver waits for good.
    switches.push('--allow-pre-commit-input');
  }
  return [...switches, ...startSwitches(facts)];
}

/** For every start, also one that only opens another window. "test-type" keeps it from warning of our switches. */
export const startSwitches = (facts: Facts): string[] => [...confinementSwitches(facts), '--test-type'];

/** The browser refuses to confine its processes as root. An installed app never gives that up, not even for root. */
export const confinementSwitches = (facts: Facts): string[] =>
  !facts.isPackaged && process.getuid?.() === 0 ? ['--no-sandbox'] : [];
