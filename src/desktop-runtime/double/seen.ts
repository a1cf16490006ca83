import type { MenuItem, NoticeOptions } from '../contract/system.ts';
import type { Picture } from '../contract/pictures.ts';
import type { ServiceDouble } from './services.ts';

/** What the app has done that others can see, oldest first. */
export interface Seen {
  /** Null while the process runs. */
  exitCode: number | null;
  nextStart: NextStart | null;
  /** The program and its arguments, by scheme. */
  schemeHandlers: Record<string, string[]>;
  services: ServiceDouble[];
  openedUrls: string[];
  openedFiles: string[];
  notices: SeenNotice[];
  trays: SeenTray[];
  menu: MenuItem[];
}

export interface NextStart {
  program: string;
  args: string[];
  env: Record<string, string | undefined>;
}

export interface SeenNotice {
  options: NoticeOptions;
  isOpen: boolean;
  click(): void;
  dismiss(): void;
}

export interface SeenTray {
  picture: Picture;
  menu: MenuItem[];
  isOpen: boolean;
}

export const nothingSeen = (): Seen => ({
  exitCode: null,
  nextStart: null,
  schemeHandlers: {},
  services: [],
  openedUrls: [],
  openedFiles: [],
  notices: [],
  trays: [],
  menu: [],
});
