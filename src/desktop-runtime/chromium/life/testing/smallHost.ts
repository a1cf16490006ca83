import { createListeners } from '../../../../foundation/ports/listeners.ts';
import type { Facts } from '../../../contract/facts.ts';
import { createLife } from '../life.ts';
import { createPrimary } from '../primary.ts';

/** A host without windows, for one data folder. It prints what befalls it, and does what it is told. */
const [dataFolder = '', ...argv] = process.argv.slice(2);
const facts: Facts = {
  platform: 'linux',
  arch: process.arch,
  isPackaged: false,
  appName: 'small-host',
  appVersion: '1.0.0',
  program: process.execPath,
  entryArgs: process.argv.slice(1, 3),
  argv,
  resourcesFolder: import.meta.dirname,
  display: 'headless',
  isArmTranslated: false,
};
const tell = (line: unknown) => console.log(JSON.stringify(line));
const primary = createPrimary();
if (!primary.claim(dataFolder, { argv, cwd: process.cwd() })) {
  tell('second');
  process.exit();
}
const systemShutdown = createListeners();
process.on('SIGUSR2', systemShutdown.tell);
const life = createLife({
  facts,
  begun: { primary, isAccelerated: false },
  dataFolder,
  startBrowser: async () => {},
  browserPid: () => null,
  closeWindows: async () => {},
  stopServices: () => {},
  endBrowser: async () => {},
  onLastWindowClosed: () => () => {},
  onSystemShutdown: systemShutdown.add,
  processes: async () => [],
  engineVersion: async () => '',
  graphics: { features: () => ({}), devices: async () => null },
  isOnline: () => true,
  usesAssistiveTech: () => false,
});

tell('primary');
life.onSecondStart((args) => {
  tell(args);
  if (args[0] === 'again') life.startAgain({ args: ['restarted'] });
  if (args[0] === 'again' || args[0] === 'stop') life.quit();
});
life.onSystemShutdown(() => tell('shutdown'));
life.onQuitSettled(() => tell('settled'));
// In place of the browser, which keeps a real host alive.
setInterval(() => {}, 60_000);
