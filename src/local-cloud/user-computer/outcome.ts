import { fromJsonString } from '@bufbuild/protobuf';
import {
  ExecClientControlMessageSchema,
  type ExecClientMessage,
  ExecClientMessageSchema,
} from '../../proto/duzaziru/v1/exec_protocol_pb.js';
import type { Answer } from './computer.ts';

/** What came of a request. Only the beginning of a long output or file is kept. */
export interface Outcome {
  output: string;
  byteCount: number;
  exitCode?: number;
  failure?: string;
}

const MOST_KEPT = 4_000;

/** Folds a request's answers into its outcome. `take` tells whether an answer was the last one. */
export function createOutcomeReader() {
  const outcome: Outcome = { output: '', byteCount: 0 };
  let nextSeq = 0;
  const add = (text: string) => void (outcome.output += text.slice(0, MOST_KEPT - outcome.output.length));
  const end = (fields: Partial<Outcome> = {}) => Boolean(Object.assign(outcome, fields));

  const takeExec = ({ message }: ExecClientMessage) => {
    const part =
      message.case === 'shellStream'
        ? message.value.event
        : message.case === 'lsResult'
          ? message.value.result
          : undefined;
    switch (part?.case) {
      case 'stdout':
      case 'stderr':
        add(part.value.data);
        return false;
      case 'exit':
        return end(part.value.aborted ? { failure: 'It was stopped.' } : { exitCode: part.value.code });
      case 'success':
        add(part.value.entries.map(({ name }) => name).join('\n'));
        return true;
      case 'error':
        return end({ failure: 'It can’t be listed.' });
      case 'rejected':
      case 'permissionDenied':
        return end({ failure: part.value.reason });
      default:
        return true;
    }
  };
  const take = (answer: Answer | null): boolean => {
    if (answer === null) return end({ failure: 'The connection to your computer was lost.' });
    switch (answer.case) {
      case 'client':
        return takeExec(fromJsonString(ExecClientMessageSchema, answer.value.messageJson));
      case 'control': {
        const { message } = fromJsonString(ExecClientControlMessageSchema, answer.value.messageJson);
        return end(message.case === 'throw' ? { failure: message.value.error } : {});
      }
      case 'file': {
        const { data, seq, last } = answer.value;
        // A submit whose reply got lost comes again.
        if (seq !== nextSeq) return seq > nextSeq && end({ failure: 'A piece of the file is missing.' });
        nextSeq++;
        outcome.byteCount += data.length;
        add(new TextDecoder().decode(data.subarray(0, MOST_KEPT)));
        return last;
      }
      case 'fileError':
      case 'messagesError':
        return end({ failure: answer.value.error });
      case 'localToolResult':
        add(answer.value.outputJson);
        return end(answer.value.error ? { failure: answer.value.error } : {});
      default:
        return false;
    }
  };
  return { outcome, take };
}
