import { readFileSync } from 'node:fs';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** This many characters of a journey take as long as one more start of the app. */
const START_CHARS = 4000;

/** A long journey that begins last keeps one core busy while all others stand idle. */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    if (sorted.some(({ project }) => project.name !== 'journeys')) return sorted;
    const lengths = new Map(sorted.map((file) => [file, lengthOf(readFileSync(file.moduleId, 'utf8'))]));
    return sorted.toSorted((one, other) => lengths.get(other)! - lengths.get(one)!);
  }
}

/** Where things move, frames are painted, which takes as long as a start. So does each step of making packages. */
const LIKE_A_START = /\.(start|crash)\(|runFaults|reducesMotion: false|make(AppFolder|Deb|SingleFile)\(/g;

const lengthOf = (journey: string) =>
  journey.length + START_CHARS * [...journey.matchAll(LIKE_A_START)].length;
