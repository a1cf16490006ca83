import { randomBytes } from 'node:crypto';
import type { PageOptions } from '../../contract/pages.ts';
import { APP_ORIGIN } from '../schemes/addresses.ts';
import bridgeWorld from './bridgeWorld.ts?script';
import linkWatch from '../pages/linkWatch.ts?script';
import screenWatch from '../system/screenWatch.ts?script';
import windowWatch from '../windows/windowWatch.ts?script';
import type { BridgeSetup, PageSetup } from './messages.ts';
import pageWorld from './pageWorld.ts?script';

export interface BridgeScripts {
  key: string;
  page: string;
  bridge: string;
}

/** The two scripts that run in each new document of a page, one in each world. */
export function writeBridgeScripts({ args = [], bridge = '', script = '' }: PageOptions): BridgeScripts {
  const [door, key] = [randomBytes(12).toString('hex'), randomBytes(12).toString('hex')];
  const pageSetup: PageSetup = { door };
  const bridgeSetup: BridgeSetup = { door, key, args };
  return {
    key,
    page: inTopDocument({ pageSetup }, `${pageWorld}\n;${script}`),
    bridge: inTopDocument(
      { bridgeSetup },
      [bridgeWorld, windowWatch, screenWatch, linkWatch, bridge].join('\n;'),
    ),
  };
}

/** Frames in the page get the same scripts, and must find nothing there. */
function inTopDocument(constants: Record<string, object>, script: string): string {
  const [[name, value] = []] = Object.entries(constants);
  return `if (self === top && location.origin === '${APP_ORIGIN}') ((${name}) => {\n${script}\n})(${JSON.stringify(value)});`;
}
