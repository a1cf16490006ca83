import { useState } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import {
  type CustomServer,
  CustomServerProblem,
  normalizeCustomServer,
  parseCustomServerJson,
} from './customServer.ts';
import { text } from './messages.ts';
import { fieldsOf, NO_FIELDS, type ServerFields, serverOf } from './serverFields.ts';
import { type FormProblem, hasValueWithoutKey, problemOf } from './serverProblems.ts';

export type FormView = 'fields' | 'json';

interface ServerFormOptions {
  existingServerNames: readonly string[];
  /** The server that is being edited. */
  stored?: CustomServer | undefined;
}

const jsonOf = (fields: ServerFields): string => {
  const { name, config } = serverOf(fields);
  return JSON.stringify({ mcpServers: { [name.trim()]: normalizeCustomServer(config) } }, null, 2);
};

/** What is typed for a server, in either view, and what is wrong with it. */
export function useServerForm({ existingServerNames, stored }: ServerFormOptions) {
  const say = useTranslate();
  const [view, setView] = useState<FormView>('fields');
  const [fields, setFields] = useState(() => (stored ? fieldsOf(stored) : NO_FIELDS));
  const [json, setJson] = useState('');
  const [problem, setProblem] = useState<FormProblem | null>(null);

  const readJson = (): CustomServer | null => {
    try {
      return parseCustomServerJson(json);
    } catch (error) {
      if (!(error instanceof CustomServerProblem)) throw error;
      const { code } = error;
      const id =
        code === 'not_an_object' || code === 'no_server' || code === 'many_servers' ? code : 'invalid_json';
      setProblem({ field: 'json', text: say(text[id]) });
      return null;
    }
  };

  return {
    view,
    fields,
    json,
    problem,
    canSave:
      view === 'json'
        ? json.trim() !== ''
        : fields.name.trim() !== '' && (fields.kind === 'remote' ? fields.url : fields.command).trim() !== '',
    edit(change: Partial<ServerFields>) {
      setFields({ ...fields, ...change });
      setProblem(null);
    },
    editJson(next: string) {
      setJson(next);
      setProblem(null);
    },
    /** What can't be read stays where it was typed, and the view with it. Answers whether it changed. */
    show(next: FormView): boolean {
      if (next === 'json') setJson(jsonOf(fields));
      else if (json.trim() !== '') {
        const server = readJson();
        if (!server) return false;
        setFields(fieldsOf(server, fields));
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
      const typed = view === 'json' ? readJson() : serverOf(fields);
      if (!typed) return null;
      const found = problemOf(say, typed, { existingServerNames, stored });
      setProblem(found && (view === 'json' ? { ...found, field: 'json' } : found));
      return found ? null : { name: typed.name.trim(), config: normalizeCustomServer(typed.config) };
    },
  };
}
