import { useState } from 'react';

/** Labels that begin alike are the same label with another detail. */
const sharedBeginning = 4;

function commonPrefixLength(one: string, other: string): number {
  const [first, second] = [Array.from(one), Array.from(other)];
  const end = first.findIndex((character, index) => character !== second[index]);
  return end < 0 ? first.length : end;
}

/** Whether the last change of a label is large enough to be shown as a movement. */
export function useLabelRoll(label: string): boolean {
  const [last, setLast] = useState({ label, rolls: false });
  if (last.label === label) return last.rolls;
  const rolls = last.label !== '' && label !== '' && commonPrefixLength(last.label, label) < sharedBeginning;
  setLast({ label, rolls });
  return rolls;
}
