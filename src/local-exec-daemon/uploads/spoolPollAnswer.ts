import { BinaryReader, BinaryWriter, WireType } from '@bufbuild/protobuf/wire';
import {
  OrvoBotUserComputerQueuedRequestSchema,
  OrvoBotUserComputerRequestFrameSchema,
  OrvoBotUserComputerUploadSchema,
  PollOrvoBotUserComputerRequestsResponseSchema,
} from '../../proto/duzaziru/v1/user_computer_pb.js';
import { type ByteReader, createByteReader } from './byteReader.ts';
import { SPOOLED_FROM_BYTES, type UploadSpool } from './uploadSpool.ts';

const WAY_TO_CONTENT = [
  PollOrvoBotUserComputerRequestsResponseSchema.field.requests,
  OrvoBotUserComputerQueuedRequestSchema.field.frame,
  OrvoBotUserComputerRequestFrameSchema.field.upload,
  OrvoBotUserComputerUploadSchema.field.data,
].map(({ number }) => number);
const LONGEST_VARINT = 10;
const FIXED_BYTES: Partial<Record<number, number>> = { [WireType.Bit32]: 4, [WireType.Bit64]: 8 };

const damaged = () => new Error('The answer to a poll is damaged.');

async function takeVarint(reader: ByteReader): Promise<Buffer> {
  const bytes: Buffer[] = [];
  while (bytes.length < LONGEST_VARINT) {
    const byte = await reader.take(1);
    bytes.push(byte);
    if (byte.readUInt8() < 0x80) return Buffer.concat(bytes);
  }
  throw damaged();
}

/** The binary answer to a poll, with a ticket in place of the content of each large upload. */
export function spoolPollAnswer(body: AsyncIterable<Uint8Array>, spool: UploadSpool) {
  const reader = createByteReader(body);

  async function takeDelimited(field: number, [next, ...further]: number[]): Promise<Uint8Array> {
    const length = new BinaryReader(await takeVarint(reader)).uint32();
    if (field !== next || length < SPOOLED_FROM_BYTES) return reader.take(length);
    if (further.length === 0) return spool.store(reader.pieces(length));
    const end = reader.position() + length;
    const fields = await takeFields(further, () => reader.position() >= end);
    if (reader.position() > end) throw damaged();
    return fields;
  }

  async function takeFields(way: number[], isOver: () => boolean | Promise<boolean>) {
    const writer = new BinaryWriter();
    while (!(await isOver())) {
      const [field, type] = new BinaryReader(await takeVarint(reader)).tag();
      const fixedBytes = FIXED_BYTES[type];
      writer.tag(field, type);
      if (type === WireType.LengthDelimited) writer.bytes(await takeDelimited(field, way));
      else if (type === WireType.Varint) writer.raw(await takeVarint(reader));
      else if (fixedBytes) writer.raw(await reader.take(fixedBytes));
      else throw damaged();
    }
    return writer.finish();
  }

  return takeFields(WAY_TO_CONTENT, reader.isAtEnd);
}
