import type { Picture } from './pictures.ts';
import type { Point, Rect } from './values.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import type { AppWindow } from './windows.ts';

export type ThemeSource = 'system' | 'light' | 'dark';

export interface Theme {
  source: ThemeSource;
  isDark(): boolean;
  /** Heard when the system's appearance changes, and when the source does. */
  onChanged(fn: () => void): Stop;
}

export type PowerEvent = 'suspend' | 'resume' | 'lock' | 'unlock' | 'user-away' | 'user-back';

export interface Power {
  /** 0 when it can't be known: unknown never means idle. */
  idleSeconds(): number;
  isLocked(): boolean;
  isScreensaverOn(): Promise<boolean>;
  on(what: PowerEvent, fn: () => void): Stop;
}

export interface Display {
  area: Rect;
  workArea: Rect;
  scale: number;
  isPrimary: boolean;
}

export interface Displays {
  all(): Display[];
  primary(): Display;
  near(rect: Rect): Display;
  cursor(): Point;
  /** A screen has come or gone, or has another size. */
  onChanged(fn: () => void): Stop;
}

export interface NoticeOptions {
  title: string;
  body: string;
  silent: boolean;
  urgency: 'critical' | 'normal';
  /** For desktops that draw the click as a button. */
  clickLabel?: string;
}

export interface Notice {
  on(what: 'click' | 'close', fn: () => void): Stop;
  once(what: 'click' | 'close', fn: () => void): Stop;
  show(): void;
  close(): void;
}

export type MenuItem =
  | {
      label: string;
      keys?: string;
      picture?: Picture;
      isEnabled?: boolean;
      isTicked?: boolean;
      onChosen?: () => void;
      items?: MenuItem[];
    }
  | 'line';

export interface Question {
  over?: AppWindow;
  title: string;
  message: string;
  detail: string;
  buttons: readonly string[];
  defaultButton: number;
  cancelButton: number;
}

export interface PickOptions {
  over?: AppWindow;
  title?: string;
  /** Endings without the dot. */
  fileTypes?: readonly string[];
  picks?: 'file' | 'folder';
}

export interface TargetOptions {
  over?: AppWindow;
  title?: string;
  suggestedName: string;
}

export interface TrayIcon {
  /** Whether a panel shows it now. Panels come and go, and some desktops have none. */
  readonly isShown: boolean;
  show(picture: Picture): void;
  setMenu(items: readonly MenuItem[]): void;
  close(): void;
}

export interface System {
  theme: Theme;
  languages(): string[];
  /** Whether the spelling of any language can be checked. */
  hasDictionary(): boolean;
  region(): string;
  power: Power;
  displays: Displays;
  notice: { isSupported(): boolean; make(options: NoticeOptions): Notice };
  tray?: { open(picture: Picture): TrayIcon };
  /**
   * Keys such as "Control+Alt+Space", pressed in any application. `take` answers false when another one holds them.
   */
  shortcuts?: { take(keys: string, fn: () => void): Promise<boolean>; drop(keys: string): void };
  /** Absent where a desktop gives applications no menu. */
  menu?: { set(items: MenuItem[]): void };
  clipboard: { readText(): Promise<string>; writeText(text: string): Promise<void> };
  /** Whether a program is registered for the address's scheme. */
  hasHandlerFor(url: string): Promise<boolean>;
  openUrl(url: string): Promise<void>;
  /** An empty text, or the system's message. */
  openFile(path: string): Promise<string>;
  /** The number of the chosen button; closing the question chooses the cancel button. */
  ask(question: Question): Promise<number>;
  pickFile(options: PickOptions): Promise<string | null>;
  pickTarget(options: TargetOptions): Promise<string | null>;
}
