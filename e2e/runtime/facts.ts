import type { Facts } from '../../src/desktop-runtime/contract/facts.ts';

export const testFacts: Facts = {
  platform: 'linux',
  arch: process.arch,
  isPackaged: false,
  appName: 'runtime-test',
  appVersion: '1.0.0',
  program: process.execPath,
  entryArgs: process.argv.slice(1, 2),
  argv: process.argv.slice(2),
  resourcesFolder: import.meta.dirname,
  display: 'x11',
  isArmTranslated: false,
};
