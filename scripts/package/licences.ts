import { existsSync, globSync, readFileSync } from 'node:fs';
import { basename, dirname, join, relative } from 'node:path';
import { root } from '../build/root.ts';
import { Problem } from '../system/problem.ts';
import { readJson } from './runtimePackages.ts';

/** Texts that their packages don't bring, each named after its package or licence. */
const TEXTS = join(import.meta.dirname, 'licences');

const read = (file: string) => readFileSync(file, 'utf8').trim();

/** The terms under which others let us ship their work, also where it has become part of a bundle. */
export function licencesOf(packageFolders: Iterable<string>): string {
  const ofPackages = [...packageFolders].flatMap((folder) => {
    const name = relative(join(root, 'node_modules'), folder);
    return termsOf(folder, name).map((text) => `${name}\n\n${text}\n`);
  });
  const ofPictures = globSync('src/**/licen[cs]e*.txt', { cwd: root }).map(
    (file) => `${basename(dirname(file))}\n\n${read(join(root, file))}\n`,
  );
  return [...ofPictures.sort(), ...ofPackages.sort()].join(`\n${'-'.repeat(72)}\n\n`);
}

function termsOf(folder: string, name: string): string[] {
  const known = join(TEXTS, `${name}.txt`);
  if (existsSync(known)) return [read(known)];
  const brought = globSync('{licen[cs]e,LICEN[CS]E,Licen[cs]e,NOTICE}*', { cwd: folder });
  if (brought.length > 0) return brought.map((file) => read(join(folder, file)));

  const { license = '' } = readJson(folder);
  const texts = license
    .split(/[\s()]+|AND/)
    .filter(Boolean)
    .map((id) => {
      const file = join(TEXTS, `${id}.txt`);
      if (!existsSync(file))
        throw new Problem(`${name} lacks the text of its licence, ${id}. Add it to ${TEXTS}.`);
      return read(file);
    });
  if (texts.length === 0) throw new Problem(`${name} names no licence. Add its terms to ${TEXTS}.`);
  return [[...aboutLicence(folder), ...texts].join('\n\n')];
}

/** What a package's description says of it, such as whose work it is. */
function aboutLicence(folder: string): string[] {
  const [file] = globSync('{README,readme}.md', { cwd: folder });
  const [, section] =
    /^## Licens(?:e|ing)$(.*?)(?=^## |^<!--|^\[[^\]]+\]: |(?![^]))/ms.exec(
      file ? read(join(folder, file)) : '',
    ) ?? [];
  return section ? [section.trim()] : [];
}
