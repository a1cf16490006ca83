import type { Env } from './values.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';

export type FolderName = 'userData' | 'appData' | 'home' | 'downloads' | 'temp';

export interface AppLink {
  url: string;
  /** Keeps the runtime from handling the link in its own way. */
  takeOver(): void;
}

export interface ProcessFacts {
  pid: number;
  kind: string;
  memoryKb: number;
  cpuMs: number;
  /** Known for pages that have a frame in a process of its own. */
  frameUrls: string[];
}

export interface Life {
  /** The first call starts the browser, whose profile lies in the data folder. */
  whenReady(): Promise<void>;
  folder(name: FolderName): string;
  /** Throws once the runtime is ready. */
  setDataFolder(path: string): void;
  onSecondStart(fn: (argv: string[], cwd: string) => void): Stop;
  onLink(fn: (link: AppLink) => void): Stop;
  raiseLink(url: string): void;
  /** Makes the system open links of this scheme with the given program. False where that can't be done. */
  handleScheme(scheme: string, program: string, args: string[]): boolean;
  quit(): void;
  /** Heard once and at once. The quit waits for held work, up to a deadline. */
  onQuitBegan(fn: (hold: (work: Promise<unknown>) => void) => void): Stop;
  onQuitSettled(fn: () => void): Stop;
  exitNow(code: number): never;
  /** Starts the app again once this process has ended. Throws when the starter can't be made. */
  startAgain(how: { program?: string; args: string[]; env?: Env }): void;
  onLastWindowClosed(fn: () => void): Stop;
  onSystemShutdown(fn: () => void): Stop;
  /**
   * Naming frames costs some work. With `namingFramesFromKb`, it is done only if some page's process has that much
   * memory.
   */
  processes(how?: { namingFramesFromKb: number }): Promise<ProcessFacts[]>;
  graphics: {
    wasAcceleratedAtLaunch: boolean;
    features(): Record<string, string>;
    devices(): Promise<unknown>;
  };
  /** Of the browser that draws the pages, such as "131.0.6778.85". */
  engineVersion(): Promise<string>;
  isOnline(): boolean;
  usesAssistiveTech(): boolean;
  /** An answer in the language of proxy auto-configuration, such as "DIRECT". */
  proxyFor(url: string): Promise<string>;
  applicationsFolder?: { isInside(): boolean; moveIn(): boolean };
  macUpdater?: {
    setFeed(address: string): void;
    check(): void;
    quitAndInstall(): void;
    on(what: 'staged' | 'error' | 'none', fn: (message?: string) => void): Stop;
  };
}
