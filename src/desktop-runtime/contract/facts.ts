/** What is settled before the process starts. Tests give other facts to walk another system's paths. */
export interface Facts {
  platform: 'linux' | 'darwin' | 'win32';
  arch: string;
  isPackaged: boolean;
  appName: string;
  appVersion: string;
  /** The program that starts this app again, and the arguments that it needs before the user's own. */
  program: string;
  entryArgs: readonly string[];
  /** The user's own arguments: links, files and switches. */
  argv: readonly string[];
  resourcesFolder: string;
  display: 'x11' | 'wayland' | 'headless';
  isArmTranslated: boolean;
}
