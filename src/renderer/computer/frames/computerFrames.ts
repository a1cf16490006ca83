import { VNC_SESSION_CHANNEL, vncSessionNote } from '../../../contracts/bridges/guestChannels.ts';
import type { GuestEvent } from '../../../contracts/bridges/guestLine.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { createKeyedTtlPolicy } from '../../../foundation/timing/keyedTtl.ts';
import type { Client } from '../../client/client.ts';
import type { GuestFrame, GuestKeeper } from '../../platform/guests/guestFrame.ts';
import { tellScreenState } from '../../platform/guests/VncPage.tsx';
import type { ScreenSize } from '../screen/paintedProbe.ts';
import './computerFrames.css';
import { createHeldFrames } from './heldFrames.ts';

const CAPACITY = 2;
const HELD_FOR_MS = 2 * MINUTE_MS;

interface HeldScreen {
  guest: GuestFrame;
  size: ScreenSize;
  stopWatching(): void;
}

export interface ScreenKeeper extends GuestKeeper {
  /** Without a size, the view has no good picture, and its connection isn't worth keeping. */
  noteSize(size: ScreenSize | undefined): void;
  /**
   * To be called by the component that holds the view's dialog: a closing dialog removes its elements before the view
   * itself hears of it.
   */
  leave(): void;
}

type FramesDeps = Pick<Client, 'foreverBox' | 'boxHostPhase' | 'roster' | 'clock'>;

function isLost(event: GuestEvent): boolean {
  if (event.kind !== 'note') return event.kind !== 'document-ready';
  if (event.channel !== VNC_SESSION_CHANNEL) return false;
  const read = vncSessionNote.check(event.value, []);
  return !read.ok || read.value.phase === 'rfb_disconnect';
}

/**
 * Keeps the screens of closed views connected for a while, unseen and without new pictures, so that they are there at
 * once when the user comes back. One ends sooner when its connection breaks, when its Bot, its computer or the account
 * is gone, or when newer ones displace it. The host ends the guests of an account that leaves.
 */
export function createComputerFrames({ foreverBox, boxHostPhase, roster, clock }: FramesDeps) {
  const expiry = createKeyedTtlPolicy({ name: 'held-screen', ttlMs: HELD_FOR_MS, clock });
  let place: HTMLElement | null = null;
  let handedOn: GuestFrame | null = null;
  /**
   * Connected since the network last failed. An older connection may be dead without notice, still showing its last
   * picture.
   */
  let sound = new WeakSet<GuestFrame>();
  const held = createHeldFrames<HeldScreen>(CAPACITY, ({ guest, stopWatching }) => {
    stopWatching();
    if (guest !== handedOn) guest.end();
  });
  addEventListener('offline', () => {
    sound = new WeakSet();
    for (const [url] of held.frames.get()) held.drop(url);
  });

  const findPlace = () => {
    if (place?.isConnected) return place;
    place = document.createElement('div');
    Object.assign(place, { className: 'tamb-held-screens', inert: true, ariaHidden: 'true' });
    document.body.append(place);
    return place;
  };
  /** A page that is left with a sleeping computer would go on trying to reach it. */
  const isThere = (agentId: string, url: string) => {
    const { status } = foreverBox.getStatus(agentId);
    const phase = boxHostPhase.snapshots.get();
    return (
      roster.snapshots.get().agentsById.has(agentId) &&
      phase !== 'asleep' &&
      phase !== 'away' &&
      (status?.vncUrl === url || status?.monitors?.some(({ vncUrl }) => vncUrl === url) === true)
    );
  };
  const watch = (agentId: string, url: string) => {
    const drop = () => held.drop(url);
    const check = () => isThere(agentId, url) || drop();
    const stops = [foreverBox.versionSnapshots, boxHostPhase.snapshots, roster.snapshots].map((store) =>
      store.subscribe(check),
    );
    const timer = expiry.arm(url, drop);
    return () => {
      for (const stop of stops) stop();
      timer.dispose();
    };
  };

  return {
    held,
    keeperOf(agentId: string): ScreenKeeper {
      let goodSize: ScreenSize | undefined;
      let shown: GuestFrame | null = null;
      const keep = (guest: GuestFrame): boolean => {
        const { url, element } = guest;
        shown = null;
        if (held.read(url)?.guest === guest) return true;
        if (!goodSize || !sound.has(guest) || !element.isConnected || !isThere(agentId, url)) return false;
        const { width, height } = element.getBoundingClientRect();
        // The remote desktop may resize with its frame, so the frame keeps its size.
        Object.assign(element.style, { inlineSize: `${width}px`, blockSize: `${height}px` });
        const drop = () => held.drop(url);
        guest.moveTo({
          element: findPlace(),
          onRefused: drop,
          onEvent: (event) => isLost(event) && drop(),
        });
        tellScreenState(guest, { isInteractive: false, hasInput: false, isVisible: false });
        held.hold(url, { guest, size: goodSize, stopWatching: watch(agentId, url) });
        return true;
      };
      return {
        noteSize(size) {
          goodSize = size;
        },
        leave() {
          if (shown) keep(shown);
        },
        take(url, here, create) {
          handedOn = held.read(url)?.guest ?? null;
          const kept = handedOn;
          held.drop(url);
          handedOn = null;
          kept?.element.removeAttribute('style');
          kept?.moveTo(here);
          shown = kept ?? create();
          sound.add(shown);
          return shown;
        },
        keep,
      };
    },
  };
}

export type ComputerFrames = ReturnType<typeof createComputerFrames>;

const framesByClient = new WeakMap<Client, ComputerFrames>();

/** The frames of the window. */
export function computerFramesOf(client: Client): ComputerFrames {
  const frames = framesByClient.get(client) ?? createComputerFrames(client);
  framesByClient.set(client, frames);
  return frames;
}
