import { attemptSync } from '../../../../../../foundation/attemptSync.ts';
import { createEngine } from '../engine/engine.ts';
import type { Lexer } from '../sliceLexer.ts';
import type { WorkerReply, WorkerRequest } from './protocol.ts';

/** The worker's side: a lexer for each session, which remembers where its last slice ended. */
export function createLexingService(reply: (reply: WorkerReply) => void): (request: WorkerRequest) => void {
  const engine = createEngine();
  const lexers = new Map<number, Lexer>();
  return (request) => {
    if (request.kind === 'close') return void lexers.delete(request.session);
    const lexed = attemptSync(() => {
      if (request.grammars.length > 0) engine.addGrammars(request.grammars);
      const lexer = lexers.get(request.session) ?? engine.lexerFor(request.language);
      lexers.set(request.session, lexer);
      return lexer.lex(request.slice, request.reachesEnd);
    });
    reply(lexed.ok ? lexed.value : null);
  };
}
