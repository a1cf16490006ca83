import { create } from '@bufbuild/protobuf';
import type { WebSocket } from 'ws';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { OrvoBotUserComputerResponseFrameSchema } from '../../proto/duzaziru/v1/user_computer_pb.js';
import { textOf } from '../serving/loopback.ts';
import type { Answer, ComputerLine, RequestFrame } from './computer.ts';

function jsonFrameOf(requestId: string, frame: RequestFrame): object {
  switch (frame.case) {
    case 'exec': {
      const { serverMessageJson = '', approvalId } = frame.value;
      return { kind: 'exec', requestId, approvalId, serverMessage: parseJsonOrUndefined(serverMessageJson) };
    }
    case 'upload': {
      const { path, data = [], approvalId } = frame.value;
      return {
        kind: 'upload',
        requestId,
        path,
        approvalId,
        bytesBase64: Buffer.from(data).toString('base64'),
      };
    }
    case 'download':
      return { kind: 'download', requestId, path: frame.value.path, approvalId: frame.value.approvalId };
    case 'retireApproval':
      return { kind: 'retire-approval', approvalId: frame.value.approvalId };
    case 'cancel':
      return { kind: 'cancel', requestId };
    default:
      throw new Error(`The box doesn't send ${frame.case}.`);
  }
}

function answerOf({ kind, message, bytesBase64, error }: Record<string, unknown>): Answer {
  const frame =
    kind === 'client' || kind === 'control'
      ? ({ case: kind, value: { messageJson: JSON.stringify(message) } } as const)
      : kind === 'file'
        ? ({ case: kind, value: { data: Buffer.from(textOf(bytesBase64), 'base64'), last: true } } as const)
        : ({ case: 'fileError', value: { error: textOf(error) } } as const);
  return create(OrvoBotUserComputerResponseFrameSchema, { frame }).frame;
}

/** The box's side of a daemon's socket. Nothing is sent twice here: what a socket carried ends with it. */
export function lineOfSocket(socket: WebSocket, machineId: string): ComputerLine {
  const waiting: ComputerLine['waiting'] = new Map();
  socket.on('message', (data: Buffer) => {
    const frame = parseJsonOrUndefined(data.toString('utf8'));
    if (isUnknownRecord(frame)) waiting.get(textOf(frame.requestId))?.(answerOf(frame));
  });
  socket.once('close', () => waiting.forEach((tell) => tell(null)));
  socket.send(JSON.stringify({ kind: 'welcome' }));
  return {
    machineId,
    waiting,
    send: (requestId, frame) => socket.send(JSON.stringify(jsonFrameOf(requestId, frame))),
  };
}
