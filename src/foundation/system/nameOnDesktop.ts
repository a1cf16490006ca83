/**
 * The name of the installed app's icon and entries. Its windows have it as their class, by which desktops find the icon
 * and the entries.
 */
export const nameOnDesktop = (appName: string): string =>
  appName.toLowerCase().replaceAll(/[^a-z0-9]+/g, '-');

/** Empty in development, where no icon is installed. */
export const iconOnDesktop = ({ isPackaged, appName }: { isPackaged: boolean; appName: string }): string =>
  isPackaged ? nameOnDesktop(appName) : '';
