import { createHash } from 'node:crypto';
import type { FileHandle } from 'node:fs/promises';
import type { MessageInitShape } from '@bufbuild/protobuf';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { mediaTypeOf } from '../../../foundation/model/files/fileKinds.ts';
import type { ReadArgs, ReadSuccessSchema } from '../../../proto/duzaziru/v1/exec_protocol_pb.js';
import { ConfinementError } from '../../files/confine.ts';
import { detectEncoding } from '../../files/encoding.ts';
import { fileTooLargeText } from '../../files/fileLimit.ts';
import { prepareImageForModel } from '../../files/images.ts';
import { type FileBounds, openConfinedFile } from '../../files/openConfined.ts';
import { readApprovalGate, type ReadGateOptions } from '../../files/readGate.ts';
import { readTextFile } from '../../files/textFile.ts';
import type { Answer } from '../execManager.ts';
import { refusalOf } from './refusal.ts';
import { excerptOf } from './textExcerpt.ts';

/** A larger text is read in pieces, so that it never lies in memory whole. */
const MOST_BYTES_AT_ONCE = 4 * 1024 * 1024;
const MOST_VIDEO_BYTES = 2 * 1024 * 1024;
const SAMPLE_BYTES = 64 * 1024;
/** Most PNGs beyond it are photographs, which a JPEG shows as well in a fraction of the bytes. */
const PNG_BYTE_BUDGET = 1024 * 1024;

type Result = Extract<Answer, { case: 'readResult' }>['value']['result'];
type Content = Omit<MessageInitShape<typeof ReadSuccessSchema>, '$typeName' | '$unknown'>;

const readAnswer = (result: Result): Answer => ({ case: 'readResult', value: { result } });

export class ReadExecutor {
  readonly #permissions: ReadGateOptions['permissions'];
  readonly #bounds: FileBounds;
  readonly #maxFileBytes: number;

  constructor(permissions: ReadGateOptions['permissions'], bounds: FileBounds, maxFileBytes: number) {
    this.#permissions = permissions;
    this.#bounds = bounds;
    this.#maxFileBytes = maxFileBytes;
  }

  async execute(args: ReadArgs): Promise<Answer> {
    const { path, toolCallId } = args;
    const gate = await readApprovalGate(
      { kind: 'file', path },
      { permissions: this.#permissions, toolCallId },
    );
    if (gate.kind !== 'proceed') return readAnswer(refusalOf(gate));
    try {
      await using file = await openConfinedFile(this.#bounds, path);
      const { size } = await file.stat();
      if (size > this.#maxFileBytes) throw new Error(fileTooLargeText(size, this.#maxFileBytes));
      return readAnswer({
        case: 'success',
        value: { ...(await contentOf(file, size, args)), path, fileSize: BigInt(size) },
      });
    } catch (error) {
      if (error instanceof ConfinementError) throw error;
      return readAnswer({ case: 'error', value: { path, error: errorMessage(error) } });
    }
  }
}

async function contentOf(file: FileHandle, size: number, args: ReadArgs): Promise<Content> {
  if (args.digestOnly) {
    const hash = createHash('sha256');
    for await (const chunk of chunksOf(file, size)) hash.update(chunk);
    return { sha256: hash.digest('hex') };
  }
  const sample = await startOf(file, Math.min(size, SAMPLE_BYTES));
  const detected = detectEncoding(sample);
  if (detected.isImageFile) {
    const { data, mimeType } = await prepareImageForModel(await startOf(file, size), {
      convertUnsupportedModelFormatsToPng: true,
      pngByteBudgetBytes: PNG_BYTE_BUDGET,
    });
    return { output: { case: 'data', value: data }, mimeType };
  }
  if (detected.isVideoFile) {
    const limit = args.maxVideoBytes ?? MOST_VIDEO_BYTES;
    if (size > limit) throw new Error(fileTooLargeText(size, limit));
    return {
      output: { case: 'data', value: await startOf(file, size) },
      mimeType: mediaTypeOf(args.path) ?? 'video/mp4',
    };
  }
  if (detected.isBinaryFile) throw new Error('Binary file cannot be decoded as text');
  const whole =
    size <= MOST_BYTES_AT_ONCE ? await readTextFile(file, args.path, args.encodingHint) : undefined;
  const pieces = () =>
    whole ? [whole.text] : decodedChunks(file, size, args.encodingHint ?? detected.encoding);
  const { content, ...facts } = await excerptOf(pieces, args);
  return { output: { case: 'content', value: content }, ...facts };
}

async function startOf(file: FileHandle, length: number): Promise<Buffer> {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, 0);
  return buffer.subarray(0, bytesRead);
}

/** Each chunk overwrites the one before it. */
async function* chunksOf(file: FileHandle, size: number): AsyncIterable<Buffer> {
  const buffer = Buffer.alloc(SAMPLE_BYTES);
  for (let at = 0; at < size; ) {
    const { bytesRead } = await file.read(buffer, 0, Math.min(buffer.length, size - at), at);
    if (bytesRead === 0) return;
    at += bytesRead;
    yield buffer.subarray(0, bytesRead);
  }
}

async function* decodedChunks(file: FileHandle, size: number, encoding: string): AsyncIterable<string> {
  const decoder = new TextDecoder(encoding);
  for await (const chunk of chunksOf(file, size)) yield decoder.decode(chunk, { stream: true });
  yield decoder.decode();
}
