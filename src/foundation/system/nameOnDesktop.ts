/** What the installed app's icon and entries are called, and its windows' class, by which desktops find these. */
export const nameOnDesktop = (appName: string): string =>
  appName.toLowerCase().replaceAll(/[^a-z0-9]+/g, '-');

/** Empty in development, where no icon is installed. */
export const iconOnDesktop = ({ isPackaged, appName }: { isPackaged: boolean; appName: string }): string =>
  isPackaged ? nameOnDesktop(appName) : '';
