import { setImmediate } from 'node:timers';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { createPartitions, type PartitionRules } from '../chromium/guests/partitions.ts';
import { readAddress } from '../chromium/schemes/addresses.ts';
import { createSchemes } from '../chromium/schemes/schemes.ts';
import type { BridgeChannels } from '../contract/channels.ts';
import type { DesktopRuntime } from '../contract/desktopRuntime.ts';
import type { Facts } from '../contract/facts.ts';
import type { Guest } from '../contract/guests.ts';
import type { Page, PageOptions } from '../contract/pages.ts';
import type { AppWindow } from '../contract/windows.ts';
import type { WindowLook } from './appWindow.ts';
import { type BridgeEnd, createBridgeEnd, createChannels, type Told } from './channels.ts';
import { createGuests, type GuestHands } from './guests.ts';
import { createHiddenPages } from './hiddenPages.ts';
import { createLife, type LifeControls } from './life.ts';
import { createPage, type PageActs, type PageDouble } from './pages.ts';
import { createPictures } from '../pictures/pictures.ts';
import { createSecrets } from './secrets.ts';
import { nothingSeen, type Seen } from './seen.ts';
import { createPorts } from './services.ts';
import { createSiteWindows, type SiteWindowHands } from './siteWindows.ts';
import { createSystem, type SystemControls } from './system.ts';
import { createLater } from './turns.ts';
import { createWindows } from './windows.ts';
import { createFacts, createWorld, type World } from './world.ts';

export interface DoubleOptions {
  facts?: Partial<Facts>;
  world?: Partial<World>;
  clock?: Clock;
}

/** The whole desktop in memory, and the hands by which a test plays its user, its system and its pages. */
export interface RuntimeDouble {
  /** For the code under test. A facility that its desktop should lack can be deleted. */
  runtime: DesktopRuntime;
  world: World;
  seen: Seen;
  system: SystemControls & LifeControls;
  page(page: Page): PageHands;
  guest(guest: Guest): GuestHands;
  partition(name: string): PartitionRules;
  /** Windows for other sites' pages, oldest first. */
  siteWindows(): SiteWindowHands[];
  look(window: AppWindow): WindowLook;
  /** Resolves when the events that are due have been heard. */
  settled(): Promise<void>;
}

export interface PageHands extends PageActs {
  readonly options: PageOptions;
  /** What the host has told the page, oldest first. */
  readonly told: readonly Told[];
  /** What the page's bridge has put into the page's own world. */
  readonly exposed: BridgeEnd['exposed'];
  /** What a bridge script finds in the page, or in a frame of this address in it. */
  bridge(frameUrl?: string): BridgeChannels;
  fetch(url: string, init?: RequestInit): Promise<Response>;
  /** The user picks or drops the file. */
  pick(file: File, path: string): void;
}

export function createRuntimeDouble(options: DoubleOptions = {}): RuntimeDouble {
  const facts = createFacts(options.facts);
  const world = createWorld(options.world);
  const seen = nothingSeen();
  const later = createLater(() => seen.exitCode !== null);
  const pages = new Map<Page, { double: PageDouble; end: BridgeEnd }>();

  const makePage = (pageOptions: PageOptions): PageDouble => {
    const double = createPage({
      options: pageOptions,
      later,
      hasTools: !facts.isPackaged,
      onDocumentGone() {
        end.hear.clear();
        leave(double.page);
      },
    });
    const end = createBridgeEnd(double.page, pageOptions.args);
    pages.set(double.page, { double, end });
    return double;
  };

  const pictures = createPictures();
  const canFloat = facts.platform !== 'linux' || facts.display === 'x11';
  const { windows, lookOf, closeAll, onLastClosed } = createWindows({
    world,
    later,
    pictures,
    canFloat,
    makePage,
  });
  const channels = createChannels({
    later,
    ends: () => windows.all().map(({ page }) => pages.get(page)!.end),
    windowOf: windows.of,
  });
  const life = createLife({
    facts,
    world,
    seen,
    later,
    clock: options.clock ?? realClock,
    closeWindows: closeAll,
    onLastWindowClosed: onLastClosed,
  });
  const schemes = createSchemes(life.isReady);
  const system = createSystem({ facts, world, seen, later });
  const partitions = createPartitions();
  const { guests, handsOf, leave } = createGuests({
    partitions,
    mayEmbed: (owner) => pages.get(owner)?.double.options.mayEmbedGuests === true,
    makePage: () => makePage({}),
  });

  const sites = createSiteWindows(() => makePage({}));

  const fetchFrom = async (page: Page, url: string, init?: RequestInit): Promise<Response> => {
    const address = readAddress(url, schemes.names);
    // Guests and strangers get no answer from the host.
    if ((address.kind !== 'scheme' && address.kind !== 'content') || !windows.of(page))
      throw new TypeError(`no handler answers ${url}`);
    const response = await schemes.answer(address.name, new Request(address.url, init));
    pages.get(page)?.double.acts.finishResponse(url);
    return response;
  };

  return {
    runtime: {
      facts,
      life: life.life,
      windows,
      channels,
      ports: createPorts(seen, later),
      schemes,
      // The pages of the double ask nothing of the network.
      gate: { lease: () => () => {} },
      secrets: createSecrets(world),
      partitions,
      guests,
      siteWindows: sites.siteWindows,
      hiddenPages: createHiddenPages(world),
      system: system.system,
      pictures,
    },
    world,
    seen,
    system: { ...system.controls, ...life.controls },
    page(page) {
      const { double, end } = pages.get(page)!;
      return {
        ...double.acts,
        options: double.options,
        told: end.told,
        exposed: end.exposed,
        bridge: (frameUrl) => channels.bridgeOf(end, frameUrl),
        fetch: (url, init) => fetchFrom(page, url, init),
        pick: (file, path) => void end.paths.set(file, path),
      };
    },
    guest: handsOf,
    partition: partitions.rulesOf,
    siteWindows: sites.opened,
    look: lookOf,
    settled: () => new Promise((resolve) => setImmediate(resolve)),
  };
}
