import type { Facts } from '../../contract/facts.ts';
import { findBrowserProgram } from '../browserProgram.ts';
import { browserEnvironment } from '../childEnvironment.ts';
import type { HostPorts } from '../loopback/hostPorts.ts';
import { type BrowserProcess, startBrowserProcess } from './browserProcess.ts';
import { readLocale } from '../system/locale.ts';
import { borrowDictionaries, languagesToCheck } from './dictionaries.ts';
import { writeProfilePreferences } from './profilePreferences.ts';
import { type BrowserChoices, browserSwitches } from './switches.ts';

export async function launchBrowser(
  facts: Facts,
  choices: BrowserChoices,
  ports: HostPorts,
): Promise<BrowserProcess> {
  const program = findBrowserProgram(process.env);
  if (!program) throw new Error("Chromium, which draws the app's windows, was not found");
  const { profileFolder } = choices;
  borrowDictionaries(profileFolder, process.env);
  writeProfilePreferences(profileFolder, ports, {
    spelling: languagesToCheck(profileFolder),
    languages: readLocale(process.env).languages(),
  });
  const env = browserEnvironment(process.env, profileFolder);
  return startBrowserProcess(program, browserSwitches(facts, choices), env);
}
