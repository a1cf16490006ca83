import { fileURLToPath } from 'node:url';
import { BUS, type BusObject, openBus } from './bus.ts';

export type ChooserRequest = {
  title: string;
  /** The system's number of the window that the dialog belongs to. */
  over: number | null;
} & ({ kind: 'folder' } | { kind: 'target'; folder: string; name: string });

/** The desktop's own dialog. Gives null when it is cancelled, and rejects where the desktop has none. */
export type FileChooser = (request: ChooserRequest) => Promise<string | null>;

const PORTAL = { service: 'org.freedesktop.portal.Desktop', path: '/org/freedesktop/portal/desktop' };
const CHOOSER: BusObject = { ...PORTAL, interface: 'org.freedesktop.portal.FileChooser' };
const REQUESTS: BusObject = { ...PORTAL, interface: 'org.freedesktop.portal.Request' };
const CHOSEN = 0;

export function createFileChooser(env: NodeJS.ProcessEnv): FileChooser {
  return async (request) => {
    // The portal answers on the connection that asked, so with one for each dialog no answers get mixed up.
    const bus = await openBus('session', env);
    const chosen = Promise.withResolvers<string | undefined>();
    bus.onSignal(REQUESTS, 'Response', (outcome: number, { uris }: { uris?: string[] }) =>
      chosen.resolve(outcome === CHOSEN ? uris?.[0] : undefined),
    );
    bus.onSignal(BUS, 'NameOwnerChanged', (name: string, _before: string, owner: string) => {
      if (name === PORTAL.service && owner === '') chosen.resolve(undefined);
    });
    try {
      const parent = request.over === null ? '' : `x11:${request.over.toString(16)}`;
      const [call, options] = callOf(request);
      await bus.ask(CHOOSER, call, 'ssa{sv}', parent, request.title, options);
      const address = await chosen.promise;
      return address === undefined ? null : fileURLToPath(address);
    } finally {
      bus.close();
    }
  };
}

function callOf(request: ChooserRequest): [call: string, options: unknown[]] {
  if (request.kind === 'folder') return ['OpenFile', [['directory', ['b', true]]]];
  const options = [
    ['current_name', ['s', request.name]],
    ['current_folder', ['ay', Buffer.from(`${request.folder}\0`)]],
  ];
  return ['SaveFile', options];
}
