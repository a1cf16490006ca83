import { join } from 'node:path';
import type { Facts } from '../contract/facts.ts';
import type { BrowserProcess } from './browser/browserProcess.ts';
import { launchBrowser } from './browser/launchBrowser.ts';
import { readDevSwitches } from './devSwitches.ts';
import { readFolders } from './life/folders.ts';
import { createPrimary, type Primary } from './life/primary.ts';
import { type ReservedHostPorts, reserveHostPorts } from './loopback/hostPorts.ts';

/** What there is of the runtime before the rest of it has been loaded. */
export interface BegunStart {
  primary: Primary;
  places: ReservedHostPorts;
  isAccelerated: boolean;
  browser: Promise<BrowserProcess>;
}

/**
 * Starts the browser, which takes longer than anything else. Null when another instance serves the data folder; that
 * one then hears of this start.
 */
export function beginStart(
  given: Facts,
  wantsAcceleration: (dataFolder: string) => boolean,
): BegunStart | null {
  const { facts, dev } = readDevSwitches(given, process.env);
  const dataFolder = readFolders(facts.appName, process.env, dev.dataFolder).userData;
  const primary = createPrimary();
  if (!primary.claim(dataFolder, { argv: [...facts.argv], cwd: process.cwd() })) return null;
  const places = reserveHostPorts();
  const isAccelerated = wantsAcceleration(dataFolder);
  const { hasNetworkProcess, pagesPort } = dev;
  const profileFolder = join(dataFolder, 'browser');
  const choices = { profileFolder, isAccelerated, hasNetworkProcess, pagesPort };
  const browser = launchBrowser(facts, choices, places.ports);
  // Callers that wait for the browser hear of its failure.
  browser.catch(() => {});
  return { primary, places, isAccelerated, browser };
}
