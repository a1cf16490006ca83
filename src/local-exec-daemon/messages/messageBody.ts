import { attemptSync } from '../../foundation/attemptSync.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { AttributedString } from '../archives/archivedValues.ts';
import { StreamBytes } from '../archives/streamBytes.ts';
import { Unarchiver } from '../archives/unarchiver.ts';

export interface MessageBody {
  text: string;
  runs: { text: string; mention?: string; part?: number }[];
  /** The archive couldn't be decoded, and the text was taken from its bytes. */
  fallback: boolean;
}

/** An e-mail address at its longest. Every run repeats it. */
const LONGEST_HANDLE = 320;

/** Drops control characters, and those that stand in for attachments. */
const cleaned = (text: string) => text.replace(/[\uFFFC\uFFFD]|[^\P{Cc}\n\t]/gu, '');

function plainBody(raw: string, fallback: boolean): MessageBody {
  const text = cleaned(raw);
  return { text, runs: text === '' ? [] : [{ text }], fallback };
}

function decodeBody(archive: Uint8Array): MessageBody {
  const root = Unarchiver.open(archive).decodeSingleRoot();
  if (!(root instanceof AttributedString)) return plainBody('', false);
  const runs = root.runs.map(({ range: [start, length], attributes }) => {
    const mention = attributes.get('__kIMMentionConfirmedMention');
    const partValue = attributes.get('__kIMMessagePartAttributeName');
    const part = typeof partValue === 'string' ? Number.parseInt(partValue, 10) : partValue;
    return {
      text: cleaned(root.string.slice(start, start + length)),
      ...(typeof mention === 'string' && mention.length <= LONGEST_HANDLE && { mention }),
      ...(typeof part === 'number' && Number.isFinite(part) && { part }),
    };
  });
  return { text: cleaned(root.string), runs, fallback: false };
}

/** The text is the archive's first string: after its class come the encoding "+" and its length. */
function recoverText(archive: Uint8Array): string | undefined {
  const bytes = Buffer.from(archive);
  const encodingAt = bytes.indexOf('\x01+', Math.max(0, bytes.indexOf('String')));
  if (encodingAt === -1) return undefined;
  const rest = new StreamBytes(bytes.subarray(encodingAt + 2));
  rest.byteOrder = 'little';
  const length = attemptSync(() => rest.integer('unsigned'));
  return length.ok ? rest.take(Math.min(length.value, rest.remaining)).toString() : undefined;
}

/** Older messages have only the plain column, newer ones often only the archive. */
export function readMessageBody(archive: unknown, plainText: string | undefined): MessageBody {
  if (!(archive instanceof Uint8Array) || archive.length === 0) return plainBody(plainText ?? '', false);
  const decoded = attemptSync(() => decodeBody(archive));
  return decoded.ok ? decoded.value : plainBody(recoverText(archive) ?? plainText ?? '', true);
}

export function readRevisions(summary: unknown): { isEdited?: true; isRetracted?: true } {
  if (!(summary instanceof Uint8Array)) return {};
  const root = attemptSync(() => Unarchiver.open(summary).decodeSingleRoot());
  if (!root.ok || !isUnknownRecord(root.value)) return {};
  const { editedContent, retractedParts } = root.value;
  return {
    ...(editedContent !== undefined && { isEdited: true }),
    ...(Array.isArray(retractedParts) && retractedParts.length > 0 && { isRetracted: true }),
  };
}
