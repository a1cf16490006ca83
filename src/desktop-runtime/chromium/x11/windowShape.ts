import type { Rect } from '../../contract/values.ts';
import { queryExtension } from './extensions.ts';
import { hearWindow, kindOf } from './hearWindow.ts';
import { request, words } from './packets.ts';
import type { SystemWindow } from './systemWindow.ts';

const SET_RECTANGLES = 1;
const SET_MASK = 2;
const REPLACE_OUTLINE = 0;
const REPLACE_INPUT = 0x200;
const [NO_OFFSET, NO_MASK] = [0, 0];

/** Cuts the window to these parts of its content. What lies beside them belongs to the windows below. */
export async function cutWindow(
  { id, scale, connection }: SystemWindow,
  parts: readonly Rect[],
): Promise<void> {
  const { opcode } = await queryExtension(connection, 'SHAPE');
  const rectangles = parts.flatMap(({ x, y, width, height }) => {
    const [left, top, right, bottom] = [x, y, x + width, y + height].map((place) =>
      Math.round(place * scale),
    );
    return [(left! & 0xffff) | (top! << 16), (right! - left!) | ((bottom! - top!) << 16)];
  });
  connection.tell(request(opcode, SET_RECTANGLES, REPLACE_OUTLINE, id, NO_OFFSET, words(...rectangles)));
}

export async function uncutWindow({
  id,
  connection,
}: Pick<SystemWindow, 'id' | 'connection'>): Promise<void> {
  const { opcode } = await queryExtension(connection, 'SHAPE');
  connection.tell(request(opcode, SET_MASK, REPLACE_OUTLINE, id, NO_OFFSET, NO_MASK));
}

const SELECT_EVENTS = 6;

/** The browser drops the shape whenever it places the window, some time after the new place has been reported. */
export async function onShapeDropped({ id, connection }: SystemWindow, fn: () => void): Promise<void> {
  const { opcode, firstEvent } = await queryExtension(connection, 'SHAPE');
  const [tellsOfIt, outline] = [1, 0];
  hearWindow(connection, id, (event) => {
    const isOurs = kindOf(event) === firstEvent && event.readUInt32LE(4) === id;
    const hasShape = event[20] === 1;
    if (isOurs && event[1] === outline && !hasShape) fn();
  });
  connection.tell(request(opcode, SELECT_EVENTS, id, tellsOfIt));
}

/** The window stays in sight, and what is done to it is done to those below. */
export async function letClicksThrough({ id, connection }: SystemWindow, isOn: boolean): Promise<void> {
  const { opcode } = await queryExtension(connection, 'SHAPE');
  connection.tell(
    isOn
      ? request(opcode, SET_RECTANGLES, REPLACE_INPUT, id, NO_OFFSET)
      : request(opcode, SET_MASK, REPLACE_INPUT, id, NO_OFFSET, NO_MASK),
  );
}
