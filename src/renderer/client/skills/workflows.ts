import { type Skill, skillsIn } from '../../../contracts/coordinator/skill.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { skillKeyOf } from '../../../foundation/model/bots/skillNames.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { captureError } from '../../platform/errorReports.ts';
import { changedElsewhere } from '../changedElsewhere.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { joinReads } from '../reads/joinedRead.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { text } from './messages.ts';
import { createSkillOverwriting } from './overwriteSkill.ts';
import { ownSkillActions } from './ownSkillActions.ts';
import { createSkillRuns } from './skillRuns.ts';

export interface WorkflowsDeps extends Pick<ModuleDeps, 'source' | 'desktop' | 'clock'> {
  session: Pick<ModuleDeps['session'], 'accountScope'>;
  isServerRouted(agentId: string): boolean;
}

/** Without a name or a description, the text's own front matter tells. */
export type NewBotSkill = Omit<ArgsOf<'addOrvoBotAgentSkill'>, 'agentId'>;

export interface OpenedSkill {
  agentId: string;
  skillId: string;
  /** What the link called it. */
  label: string;
}

/** The user has one library, whatever the Bot. */
const USER_LIBRARY = 'user';

const withServersFirst = (onBox: Skill[], onServer: Skill[]) => [
  ...onServer,
  ...onBox.filter(({ id }) => !onServer.some((skill) => skill.id === id)),
];

/** The skills that a Bot can use: the user's own, which the box lists, and those that a Bot on the server has. */
export function createWorkflowsStore({ source, desktop, session, clock, isServerRouted }: WorkflowsDeps) {
  const opened = createCell<OpenedSkill | null>(null, { name: 'workflows.opened' });
  const onBox = createKeyedResource<Skill[]>({
    name: 'getAgentWorkflows',
    read: async (id, signal, demand) => skillsIn(await source.getAgentWorkflows({ id }, { signal, demand })),
    lifetime: 'revalidate',
    unavailableCodes: ['source/capability-unavailable'],
    clock,
  });
  /** A Bot's skills, with those that its template and its plugins bring. */
  const usable = createKeyedResource<Skill[]>({
    name: 'getOrvoBotAgentTemplateSkills',
    read: async (agentId) =>
      isServerRouted(agentId) ? desktop.getOrvoBotAgentTemplateSkills({ agentId }) : [],
    lifetime: 'revalidate',
    clock,
  });
  /**
   * The skills that people have given the Bot, which one of its plugins holds. No others can be changed or taken away.
   */
  async function readCarried(agentId: string): Promise<Skill[]> {
    const { plugins } = await desktop.getOrvoBotAgentPlugins({ agentId });
    const held = plugins.filter(({ isBotSkills }) => isBotSkills).flatMap(({ skills }) => skills);
    const hasAllTexts = held.every(({ content }) => content !== null);
    const listed = hasAllTexts ? [] : await desktop.getOrvoBotAgentTemplateSkills({ agentId });
    return held.map(({ name, description, content }) => {
      // Another plugin may have brought one of the same name.
      const named = listed.filter((skill) => skill.name === name);
      const same = named.find((skill) => skill.description === description) ?? named[0];
      return { id: name, name, description, body: content ?? same?.body ?? '', source: 'bot' };
    });
  }
  const carried = createKeyedResource<Skill[]>({
    name: 'botSkills',
    read: async (agentId) => (isServerRouted(agentId) ? readCarried(agentId) : []),
    lifetime: 'revalidate',
    clock,
  });
  const library = createKeyedResource({
    name: 'getOrvoBotUserSkills',
    read: () => desktop.getOrvoBotUserSkills(),
    lifetime: 'revalidate',
    clock,
  });
  const joined = new Map<string, CellView<ReadState<Skill[]>>>();
  const snapshotsFor = (agentId: string) => {
    const read =
      joined.get(agentId) ??
      joinReads(onBox.snapshotsFor(agentId), usable.snapshotsFor(agentId), withServersFirst);
    joined.set(agentId, read);
    return read;
  };
  const refreshLibrary = () => [onBox, library].forEach((list) => list.refreshRead());

  /** Also after a failure: a write whose answer was lost may have landed. */
  async function rereadAfter(write: Promise<unknown>, read: () => Promise<void> | void): Promise<void> {
    await write.finally(read);
  }
  const changeOwn = (agentId: string | null, write: Promise<unknown>) =>
    rereadAfter(write, () => {
      refreshLibrary();
      return agentId === null ? undefined : onBox.reread(agentId);
    });
  const rereadCarried = (agentId: string) => {
    usable.refreshRead();
    return carried.reread(agentId);
  };
  const changeCarried = (agentId: string, write: Promise<unknown>) =>
    rereadAfter(write, () => rereadCarried(agentId));
  /** If an answer was lost, the Bot's list tells whether the write has landed. */
  const orAsCarried = (
    agentId: string,
    write: Promise<unknown>,
    isAsWanted: (skills: readonly Skill[]) => boolean,
  ) =>
    withLostWriteCheck(
      write.then((): Skill[] => []),
      () => readCarried(agentId),
      isAsWanted,
      session.accountScope(),
    );
  const addOne = (skill: ArgsOf<'addOrvoBotAgentSkill'>) =>
    orAsCarried(skill.agentId, desktop.addOrvoBotAgentSkill(skill), (skills) =>
      skills.some(({ name, body }) => body === skill.content && name === (skill.name ?? name)),
    );
  const overwrite = createSkillOverwriting(session.accountScope);
  const lacks =
    (name: string) =>
    (skills: readonly Skill[]): boolean =>
      !skills.some((skill) => skill.name === name);

  return {
    ...combineLifecycles(onBox, usable, carried, library, {
      reset: () => opened.set(null),
      dispose: () => joined.clear(),
    }),
    snapshotsFor,
    /** For somebody who waits for it. */
    refresh(agentId: string): void {
      onBox.retry(agentId);
      usable.refresh(agentId);
    },
    /** What is known now; reads nothing. Without a Bot, the user's own. */
    latestSkills: (agentId: string | null): Skill[] =>
      agentId === null
        ? (shownValue(library.snapshotsFor(USER_LIBRARY).get())?.skills ?? [])
        : (shownValue(snapshotsFor(agentId).get()) ?? shownValue(usable.snapshotsFor(agentId).get()) ?? []),
    /** Null when these skills have been read, so that a caller needn't wait a turn for them. */
    firstRead(agentId: string | null): Promise<unknown> | null {
      if (agentId === null)
        return shownValue(library.snapshotsFor(USER_LIBRARY).get()) ? null : library.load(USER_LIBRARY);
      const lists = [onBox, usable];
      return lists.every((list) => shownValue(list.snapshotsFor(agentId).get()) !== undefined)
        ? null
        : Promise.all(lists.map((list) => list.load(agentId)));
    },
    /** The skill whose document is shown. */
    opened,

    onBox: { snapshotsFor: onBox.snapshotsFor, refresh: onBox.retry },
    userSkillLibrarySnapshots: library.snapshotsFor(USER_LIBRARY),
    refreshUserSkillLibrary: () => library.refresh(USER_LIBRARY),
    own: {
      ...ownSkillActions(source, changeOwn, overwrite, () => desktop.getEffectivePlugins()),
      runNow: createSkillRuns({ source, clock }),
    },

    /** What a Bot on the server carries for all its users. */
    botSkills: {
      snapshotsFor: carried.snapshotsFor,
      refresh: (agentId: string) => void rereadCarried(agentId),
      reread: rereadCarried,
      add: (skill: ArgsOf<'addOrvoBotAgentSkill'>) => changeCarried(skill.agentId, addOne(skill)),
      /** Answers how many were added. It fails when none was, and stops at the first that isn’t. */
      async addAll(agentId: string, skills: readonly NewBotSkill[]): Promise<number> {
        let count = 0;
        const addEach = async () => {
          for (const skill of skills) {
            await addOne({ agentId, ...skill });
            count++;
          }
        };
        await changeCarried(agentId, addEach()).catch((error: unknown) => {
          if (count === 0) throw error;
          captureError(error, { area: 'bot-skills', level: 'warning' });
        });
        return count;
      },
      /**
       * Refuses when somebody else has changed the skill since `from` was read. The backend knows a skill by its name, so
       * one with a new name is added, and the old one goes once it is there.
       */
      async update(agentId: string, from: Skill, changed: NewBotSkill): Promise<void> {
        const { name = from.name, description = from.description, content } = changed;
        const spec = { name, description, body: content };
        const key = skillKeyOf(name);
        const change = { agentId, name, description, content };
        const isRenamed = name !== from.name;
        const write = async () => {
          if (isRenamed && (await readCarried(agentId)).some((skill) => skillKeyOf(skill.name) === key))
            throw changedElsewhere(text.skillNameTaken);
          await (isRenamed ? desktop.addOrvoBotAgentSkill(change) : desktop.updateOrvoBotAgentSkill(change));
          return [];
        };
        await changeCarried(
          agentId,
          overwrite(from, spec, () => readCarried(agentId), write),
        );
        if (!isRenamed) return;
        const old = { agentId, name: from.name };
        // The user sees the old skill until this has ended, so the list without it is read after that.
        await orAsCarried(agentId, desktop.removeOrvoBotAgentSkill(old), lacks(from.name)).finally(
          () => void rereadCarried(agentId),
        );
      },
      remove: (named: ArgsOf<'removeOrvoBotAgentSkill'>) =>
        changeCarried(
          named.agentId,
          orAsCarried(named.agentId, desktop.removeOrvoBotAgentSkill(named), lacks(named.name)),
        ),
      /** Moves it from the Bot into the user's library. */
      makePrivate: (named: ArgsOf<'makeOrvoBotAgentSkillPrivate'>) =>
        rereadAfter(
          orAsCarried(named.agentId, desktop.makeOrvoBotAgentSkillPrivate(named), lacks(named.name)),
          () => {
            refreshLibrary();
            return rereadCarried(named.agentId);
          },
        ),
    },

    ingestWorkflows(agentId: string, workflows: unknown): void {
      onBox.replace(agentId, skillsIn(workflows));
      library.refreshRead();
    },
    noteBotSkillsChanged: () => [usable, carried].forEach((list) => list.refreshRead()),
  };
}
