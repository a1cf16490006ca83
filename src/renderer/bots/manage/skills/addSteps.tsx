import { useId, useState } from 'react';
import type { Skill } from '../../../../contracts/coordinator/skill.ts';
import { skillFrontMatterValue } from '../../../../foundation/model/bots/skillFrontMatter.ts';
import { skillKeyOf, skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { useSingleFlightSave } from '../../../client/actions/useSingleFlightSave.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { ReadView } from '../../../client/reads/readView.tsx';
import { importBanner } from '../../../client/skills/importBanner.ts';
import { prepareSkillImport } from '../../../client/skills/importSkillFiles.ts';
import {
  readPickedFiles,
  type SkippedFile,
  TEXT_EXTENSIONS,
} from '../../../client/skills/readPickedFiles.ts';
import type { PreparedSkill } from '../../../client/skills/skillFromFile.ts';
import { KitNotice } from '../../../platform/app-kit/banner/KitNotice.tsx';
import { KitDialogAction } from '../../../platform/app-kit/dialog/actions.tsx';
import { InfoPaneEmptyCopy } from '../../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList } from '../../../platform/app-kit/info-pane/sections.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { TextInput } from '../../../platform/ui-kit/fields/TextInput.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { FilePickButton } from '../FilePickButton.tsx';
import { text } from './messages.ts';
import { DocumentStep, SheetStep } from './sheetParts.tsx';
import { SkillPickRow } from './SkillPickRow.tsx';
import type { SkillsView } from './skillViews.ts';
import { type SkillDraft, skillSlotEntriesOf } from './slotEntries.ts';

interface AddStepProps {
  onBot: readonly Skill[];
  add(draft: SkillDraft): Promise<void>;
  go(view: SkillsView): void;
}

const isAmong = (skills: readonly Skill[], { name }: Skill) =>
  skills.some((one) => skillKeyOf(one.name) === skillKeyOf(name));

const ACCEPTED = TEXT_EXTENSIONS.map((extension) => `.${extension}`).join();

const draftOf = ({ name, content }: PreparedSkill): SkillDraft => ({
  name,
  description: skillFrontMatterValue(content, 'description'),
  body: content,
});

/** The user's own skills, and the other ways to a new one. */
export function CandidatesStep({
  library,
  onBot,
  go,
}: Omit<AddStepProps, 'add'> & { library: ReadView<Skill[]> }) {
  const texts = useTexts();
  const { say, locale } = texts;
  const showToast = useShowToast();
  const labelId = useId();
  const [query, setQuery] = useState('');
  const trimmedQuery = query.trim();

  async function importFiles(files: File[]) {
    const { read, skipped: unread } = await readPickedFiles(files);
    const taken = onBot.map(({ name }) => name);
    const { skills, skipped: unfit } = prepareSkillImport(read, taken, 'skill');
    const skipped = [...unread, ...unfit];
    if (skills.length > 0) return go({ kind: 'import', drafts: skills.map(draftOf), skipped });
    const banner = importBanner({ kind: 'nothing', skipped }, texts);
    if (banner && skipped.length > 0) showToast(banner);
  }
  const renderList = (skills: Skill[]) => {
    const found = skills.filter(({ name, description }) =>
      skillKeyOf(`${name} ${description}`).includes(skillKeyOf(query)),
    );
    if (found.length === 0)
      return (
        <InfoPaneEmptyCopy>
          {trimmedQuery ? say(text.noMatches, { trimmedQuery }) : say(text.noCandidates)}
        </InfoPaneEmptyCopy>
      );
    return (
      <InfoPaneCardList labelledBy={labelId}>
        {found.map((skill) => (
          <InfoPaneRow
            key={skill.id}
            lead={<Icon name="book" />}
            title={skillTitleOf(skill.name, locale)}
            meta={skill.description}
            accessory={isAmong(onBot, skill) && <Icon name="check" aria-label={say(text.onBot)} />}
            paneKey={`candidate:${skill.id}`}
            onOpen={() => go({ kind: 'candidate', skillId: skill.id })}
          />
        ))}
      </InfoPaneCardList>
    );
  };
  const actions = (
    <>
      <FilePickButton accept={ACCEPTED} onPick={(files) => void importFiles(files)}>
        {say(text.importFiles)}
      </FilePickButton>
      <KitDialogAction leadingIcon="pencil" onClick={() => go({ kind: 'write' })}>
        {say(text.write)}
      </KitDialogAction>
    </>
  );
  return (
    <SheetStep title={say(text.addSkill)} actions={actions}>
      <TextInput
        size="lg"
        startIcon="search"
        aria-label={say(text.search)}
        placeholder={say(text.search)}
        value={query}
        onChange={({ currentTarget }) => setQuery(currentTarget.value)}
      />
      <span id={labelId} hidden>
        {say(text.yourSkills)}
      </span>
      <div className="tamb-skill-sheet__candidates">{library.row({ value: renderList })}</div>
    </SheetStep>
  );
}

export function CandidateStep({ skill, onBot, add, go }: AddStepProps & { skill: Skill }) {
  const say = useTranslate();
  const { run, error, isSaving } = useSingleFlightSave();
  const isOnBot = isAmong(onBot, skill);
  const addIt = async () => (await run(() => add(skill), say(text.saveFailed))) && go({ kind: 'added' });
  const actions = (
    <>
      <KitDialogAction onClick={() => go({ kind: 'list' })}>{say(text.back)}</KitDialogAction>
      <KitDialogAction variant="primary" disabled={isOnBot} isPending={isSaving} onClick={() => void addIt()}>
        {say(isOnBot ? text.onBot : text.addToBot)}
      </KitDialogAction>
    </>
  );
  return <DocumentStep {...{ skill, error, actions }} />;
}

/** What a failed attempt has added counts as on the Bot, so another one sends only the rest. */
interface ImportStepProps extends AddStepProps {
  drafts: SkillDraft[];
  /** Files that were picked too, but can’t be added. */
  skipped: readonly SkippedFile[];
}

export function ImportStep({ drafts, skipped, onBot, add, go }: ImportStepProps) {
  const texts = useTexts();
  const { say, locale } = texts;
  const { run, error, isSaving } = useSingleFlightSave();
  const [staged, setStaged] = useState(drafts);
  const [viewed, setViewed] = useState<SkillDraft | null>(null);
  if (viewed)
    return (
      <DocumentStep
        skill={viewed}
        actions={<KitDialogAction onClick={() => setViewed(null)}>{say(text.back)}</KitDialogAction>}
      />
    );

  const slot = { already: [], skills: drafts, suggestions: [] };
  const entries = skillSlotEntriesOf({ botSkills: onBot, slot, staged, isTaken: true, locale });
  const chosen = entries.flatMap(({ draft, checked, onBot: isOnBot }) =>
    draft && checked && !isOnBot ? [draft] : [],
  );
  const banner = importBanner({ kind: 'done', added: chosen.length, skipped }, texts, 'staged');
  async function addChosen() {
    for (const draft of chosen) await add(draft);
    go({ kind: 'added' });
  }
  const actions = (
    <>
      <KitDialogAction onClick={() => go({ kind: 'list' })}>{say(text.back)}</KitDialogAction>
      <KitDialogAction
        variant="primary"
        disabled={chosen.length === 0}
        isPending={isSaving}
        onClick={() => void run(addChosen, say(text.saveFailed))}
      >
        {say(text.addCount, { count: chosen.length })}
      </KitDialogAction>
    </>
  );
  return (
    <SheetStep title={say(text.importSkills)} {...{ error, actions }}>
      {banner && <KitNotice role="status" title={banner.text} />}
      <InfoPaneCardList>
        {entries.map(({ key, title, draft, checked, onBot: isOnBot }) => {
          if (!draft) return null;
          const toggle = () =>
            setStaged(checked ? staged.filter(({ name }) => skillKeyOf(name) !== key) : [...staged, draft]);
          return (
            <SkillPickRow
              key={key}
              name={isOnBot ? `${title} · ${say(text.onBot)}` : title}
              selected={checked}
              onToggle={isOnBot ? undefined : toggle}
              onView={() => setViewed(draft)}
            />
          );
        })}
      </InfoPaneCardList>
    </SheetStep>
  );
}
