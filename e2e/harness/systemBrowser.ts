import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { loginPagePath } from '../../src/contracts/host/backendWire.ts';
import { until } from './until.ts';

/** Stands in for the system's browser, and only notes what it is to open. */
export interface SystemBrowser {
  settings: { PATH: string };
  openedUrls(): string[];
  /** The environment that the app gave the last program it opened, as `env` lists it. */
  inheritedEnvironment(): string;
  /** The next login page that the app opens, or has opened since the last. */
  nextLoginUrl(): Promise<string>;
}

export function createSystemBrowser(dataFolder: string): SystemBrowser {
  const programs = join(dataFolder, 'programs');
  const openedFile = join(dataFolder, 'opened');
  const environmentFile = join(dataFolder, 'opened-with');
  mkdirSync(programs);
  for (const opener of ['xdg-open', 'xdg-email'])
    writeFileSync(
      join(programs, opener),
      `#!/bin/sh\nenv > ${environmentFile}\nprintf '%s\\n' "$*" >> ${openedFile}\n`,
      { mode: 0o755 },
    );
  writeFileSync(openedFile, '');
  const openedUrls = () => readFileSync(openedFile, 'utf8').split('\n').filter(Boolean);
  let logins = 0;

  return {
    settings: { PATH: [programs, process.env.PATH].join(delimiter) },
    openedUrls,
    inheritedEnvironment: () => readFileSync(environmentFile, 'utf8'),
    nextLoginUrl() {
      const number = logins++;
      return until('a login page', () => openedUrls().filter((url) => url.includes(loginPagePath))[number]);
    },
  };
}
