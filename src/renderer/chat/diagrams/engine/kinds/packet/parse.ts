import { readStatements } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';

export interface PacketField {
  name: string;
  /** The first and the last bit. */
  start: number;
  end: number;
}

const FIELD =
  /^(?:\+(?<count>\d+)|(?<start>\d+)(?:\s*-\s*(?<end>\d+))?)\s*:\s*(?:"(?<double>[^"]*)"|'(?<single>[^']*)')$/;
const MOST_BITS = 16_384;

export function parsePacket(source: DiagramSource) {
  const { body, title } = readStatements(source, { hasTitle: true });
  const fields: PacketField[] = [];
  let next = 0;
  for (const { text, error } of body) {
    const groups = FIELD.exec(text)?.groups;
    if (!groups) throw error('Expecting a range of bits and a name in quotes');
    const start = Number(groups.start ?? next);
    const end = groups.count === undefined ? Number(groups.end ?? start) : next + Number(groups.count) - 1;
    if (start !== next) throw error(`Expecting bit ${next}`);
    if (end < start || end >= MOST_BITS) throw error('Expecting at least one bit, and no endless field');
    fields.push({ name: groups.double ?? groups.single ?? '', start, end });
    next = end + 1;
  }
  return { title, fields };
}
