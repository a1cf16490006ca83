import type { Facts } from '../contract/facts.ts';
import type { FolderName, ProcessFacts } from '../contract/life.ts';
import type { Display, PickOptions, Question, TargetOptions } from '../contract/system.ts';
import type { Point } from '../contract/values.ts';
import type { HiddenPageHands } from './hiddenPages.ts';

/** The surroundings of the app. A test may change any of it at any time; what the app reads is read from here. */
export interface World {
  folders: Record<FolderName, string>;
  isOnline: boolean;
  usesAssistiveTech: boolean;
  proxy: string;
  processes: ProcessFacts[];
  graphics: { features: Record<string, string>; devices: unknown };
  isInApplicationsFolder: boolean;
  secretService: 'available' | 'locked' | 'missing';
  languages: string[];
  region: string;
  idleSeconds: number;
  isScreensaverOn: boolean;
  displays: Display[];
  cursor: Point;
  /** Whether the desktop has a panel that shows trays. */
  hasPanel: boolean;
  clipboard: string;
  /** Keys that belong to other applications. */
  takenKeys: string[];
  /** What the user does when asked. Unless a test says otherwise, they pick nothing and agree to nothing. */
  answer(question: Question): number | Promise<number>;
  pickFile(options: PickOptions): string | null | Promise<string | null>;
  pickTarget(options: TargetOptions): string | null | Promise<string | null>;
  /** Plays the script of each hidden page. One that throws keeps its page from getting ready. */
  playHiddenPage(page: HiddenPageHands): void;
}

export function createWorld(changes: Partial<World> = {}): World {
  return {
    folders: {
      userData: '/home/ada/.config/Orvo Bot',
      appData: '/home/ada/.config',
      home: '/home/ada',
      downloads: '/home/ada/Downloads',
      temp: '/tmp',
    },
    isOnline: true,
    usesAssistiveTech: false,
    proxy: 'DIRECT',
    processes: [],
    graphics: { features: {}, devices: null },
    isInApplicationsFolder: true,
    secretService: 'available',
    languages: ['en-US'],
    region: 'US',
    idleSeconds: 0,
    isScreensaverOn: false,
    displays: [
      {
        area: { x: 0, y: 0, width: 1600, height: 1000 },
        workArea: { x: 0, y: 24, width: 1600, height: 976 },
        scale: 1,
        isPrimary: true,
      },
    ],
    cursor: { x: 0, y: 0 },
    hasPanel: true,
    clipboard: '',
    takenKeys: [],
    answer: (question) => question.cancelButton,
    pickFile: () => null,
    pickTarget: () => null,
    playHiddenPage: () => {},
    ...changes,
  };
}

export function createFacts(changes: Partial<Facts> = {}): Facts {
  return {
    platform: 'linux',
    arch: 'x64',
    isPackaged: true,
    appName: 'Orvo Bot',
    appVersion: '1.0.0',
    program: '/opt/orvo-bot/orvo-bot',
    entryArgs: [],
    argv: [],
    resourcesFolder: '/opt/orvo-bot/resources',
    display: 'x11',
    isArmTranslated: false,
    ...changes,
  };
}
