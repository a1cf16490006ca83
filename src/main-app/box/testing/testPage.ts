import type { RuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import {
  COORDINATOR_PORT_CHANNEL,
  COORDINATOR_PORT_REQUEST_CHANNEL,
} from '../../../contracts/bridges/pageChannels.ts';
import { createPortSession, type PortSession } from '../../../foundation/edge/portSession.ts';
import { appDocumentUrl } from '../../../main-core/windows/appAddresses.ts';
import type { AppPage, TrustedPages } from '../../../main-core/windows/trustedPages.ts';
import { parseCoordinatorFrame } from '../../../contracts/coordinator/portFrames.ts';
import type { SourceFailure } from '../../../contracts/coordinator/sourceFailure.ts';
import { toSourceFailure } from '../connection/boxRefusal.ts';

interface Link {
  accountSlot: string;
  session: PortSession<SourceFailure>;
  events: { family: string; payload: unknown }[];
}

/** A page of the app that takes every port it is brought, and speaks over the latest. */
export async function openTestPage(
  desktop: RuntimeDouble,
  pages: TrustedPages,
  as: AppPage = { role: 'main' },
) {
  const window = desktop.runtime.windows.open({
    title: 'Orvo Bot',
    content: { width: 800, height: 600 },
    page: {},
  });
  pages.admit(window, as);
  await window.page.load(appDocumentUrl('main'));
  const bridge = desktop.page(window.page).bridge();
  const links: Link[] = [];
  const waiting = new Set<() => void>();
  const changed = () => waiting.forEach((check) => check());

  bridge.onTold(COORDINATOR_PORT_CHANNEL, (value, [port]) => {
    if (!port) return;
    const events: Link['events'] = [];
    const session = createPortSession<SourceFailure>({
      port: { post: (frame) => port.postMessage(frame), close: () => port.close() },
      parseFrame: parseCoordinatorFrame,
      opens: true,
      failureOf: toSourceFailure,
      onEvent(family, payload) {
        events.push({ family, payload });
        changed();
      },
    });
    port.onmessage = ({ data }) => session.handleMessage(data);
    port.addEventListener('close', session.handlePortClosed);
    links.push({ accountSlot: (value as { accountSlot: string }).accountSlot, session, events });
    changed();
  });
  /** Looks again with each port and each event. */
  const until = <Found>(find: () => Found | undefined): Promise<Found> =>
    new Promise((resolve) => {
      const check = () => {
        const found = find();
        if (found === undefined) return;
        waiting.delete(check);
        resolve(found);
      };
      waiting.add(check);
      check();
    });

  return {
    window,
    links,
    until,
    link: (number: number) => until(() => links[number - 1]),
    request: () => bridge.call(COORDINATOR_PORT_REQUEST_CHANNEL, null),
    call: (method: string, args: unknown = null) => links.at(-1)!.session.call(method, args),
  };
}
export type TestPage = Awaited<ReturnType<typeof openTestPage>>;
