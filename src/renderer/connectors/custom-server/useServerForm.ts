import { useState } from 'react';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import {
  type CustomServer,
  CustomServerProblem,
  normalizeCustomServer,
  parseCustomServerJson,
} from './customServer.ts';
import { text } from './messages.ts';
import { fieldsOf, NO_FIELDS, type ServerFields, serverOf } from './serverFields.ts';
import { type FormProblem, hasValueWithoutKey, jsonProblemText, problemOf } from './serverProblems.ts';

export type FormView = 'fields' | 'json';

interface ServerFormOptions {
  /** Names the form, as in `useTypedForm`. */
  place: string;
  existingServerNames: readonly string[];
  /** The server that is being edited. */
  stored?: CustomServer | undefined;
}

interface TypedServer {
  fields: ServerFields;
  /** What was typed as JSON since the fields were last shown. Null when that is only what the fields say. */
  json: string | null;
}

const jsonOf = (fields: ServerFields): string => {
  const { name, config } = serverOf(fields);
  return JSON.stringify({ mcpServers: { [name.trim()]: normalizeCustomServer(config) } }, null, 2);
};

/** What is typed for a server, in either view, and what is wrong with it. */
export function useServerForm({ place, existingServerNames, stored }: ServerFormOptions) {
  const say = useTranslate();
  const [typed, setTyped, forget] = useTypedForm<TypedServer>(place, () => ({
    fields: stored ? fieldsOf(stored) : NO_FIELDS,
    json: null,
  }));
  const { fields } = typed;
  const [view, setView] = useState<FormView>(typed.json === null ? 'fields' : 'json');
  const json = typed.json ?? jsonOf(fields);
  const [problem, setProblem] = useState<FormProblem | null>(null);

  const readJson = (): CustomServer | null => {
    try {
      return parseCustomServerJson(json);
    } catch (error) {
      if (!(error instanceof CustomServerProblem)) throw error;
      setProblem({ field: 'json', text: jsonProblemText(error, { say }) });
      return null;
    }
  };

  return {
    view,
    fields,
    json,
    problem,
    forget,
    canSave:
      view === 'json'
        ? json.trim() !== ''
        : fields.name.trim() !== '' && (fields.kind === 'remote' ? fields.url : fields.command).trim() !== '',
    edit(change: Partial<ServerFields>) {
      setTyped({ ...typed, fields: { ...fields, ...change } });
      setProblem(null);
    },
    editJson(next: string) {
      setTyped({ ...typed, json: next === jsonOf(fields) ? null : next });
      setProblem(null);
    },
    /** JSON that can't be read stays in its view. Returns whether the view changed. */
    show(next: FormView): boolean {
      if (next === 'fields' && typed.json !== null) {
        const server = json.trim() === '' ? undefined : readJson();
        if (server === null) return false;
        setTyped({ fields: server ? fieldsOf(server, fields) : fields, json: null });
      }
      setProblem(null);
      setView(next);
      return true;
    },
    /** The server as it was typed, or null, with the problem shown. */
    read(): CustomServer | null {
      if (view === 'fields' && hasValueWithoutKey(fields.kind === 'remote' ? fields.headers : fields.env)) {
        setProblem({ field: 'pairs', text: say(text.keyMissing) });
        return null;
      }
      const server = view === 'json' ? readJson() : serverOf(fields);
      if (!server) return null;
      const found = problemOf(say, server, { existingServerNames, stored });
      setProblem(found && (view === 'json' ? { ...found, field: 'json' } : found));
      return found ? null : { name: server.name.trim(), config: normalizeCustomServer(server.config) };
    },
  };
}
