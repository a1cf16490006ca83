import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { Guest, GuestOptions } from '../../contract/guests.ts';
import type { Leases } from '../gate/leases.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';
import { createPageHandle, type PageHandle } from '../pages/pageHandle.ts';
import { createGuestFrames, type GuestFrames } from './guestFrames.ts';
import { createGuestLine } from './guestLine.ts';
import type { PartitionRules } from './partitions.ts';
import { frameFor } from './wrapper.ts';

/** The runtime's own side of a guest. */
export interface HeldGuest extends Guest {
  owner: PageHandle;
  handle: PageHandle;
  frames: GuestFrames;
  rules: PartitionRules;
  /** The owner's frame that has been given the wrapper. */
  wrapperId: string | null;
  /** Null until the guest's first request has shown the browser's own name. */
  browserName: string | null;
}

export interface GuestParts {
  owner: PageHandle;
  options: GuestOptions;
  rules: PartitionRules;
  leases: Leases;
  /** Prepares the guest before its first script runs. */
  prepare(target: LiveTarget): void;
}

export function createGuest({ owner, options, rules, leases, prepare }: GuestParts): HeldGuest {
  const handle = createPageHandle({}, () => {});
  const line = createGuestLine(handle, options, owner.look);
  const ended = createListeners();
  owner.target?.holdFrames();

  const frames = createGuestFrames((target) => {
    const userAgent = guest.browserName;
    const rename = ({ session }: Pick<LiveTarget, 'session'>) => {
      if (userAgent !== null) session.tell('Emulation.setUserAgentOverride', { userAgent });
    };
    rename(target);
    target.onRemoteFrame(rename);
    target.session.on('Inspector.targetCrashed', () => handle.lose('crashed', 'process'));
    handle.attach(target);
    line.attach(target.session);
    prepare(target);
  });

  const end = () => {
    if (handle.page.isGone) return;
    handle.end();
    for (const stop of whileAlive) stop?.();
    ended.tell();
  };
  const whileAlive: (Stop | undefined)[] = [
    leases.take(new URL(options.url), { mustBePublic: !options.mayBeLocal }),
    options.reachesPublicHosts ? leases.takeAnyPublic() : undefined,
    owner.target?.onRemoteFrame((frame) => frame.id === guest.wrapperId && frames.follow(frame)),
    owner.target?.session.onEnded(end),
    owner.page.onProcessGone(end),
    owner.page.onNavigation(({ phase }) => phase === 'committed' && end()),
  ];

  const guest: HeldGuest = {
    page: handle.page,
    options,
    frame: frameFor(options.url, rules),
    tell: line.tell,
    onNote: line.onNote,
    serve: line.serve,
    end,
    onEnded: ended.add,
    owner,
    handle,
    frames,
    rules,
    wrapperId: null,
    browserName: null,
  };
  return guest;
}
