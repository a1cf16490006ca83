import { type AnyExtension, Extension, wrappingInputRule } from '@tiptap/core';
import { BulletList } from '@tiptap/extension-list';
import type { Plugin } from '@tiptap/pm/state';
import { StarterKit } from '@tiptap/starter-kit';
import { isWrittenAsAddress } from '../../../../foundation/model/links/webAddress.ts';
import type { ReferenceType } from '../../../client/rich-text/referenceNodes.ts';
import { correctLinks } from '../../../platform/behaviours/correctLinks.ts';
import { selectBeyondText } from '../../../platform/behaviours/selectBeyondText.ts';
import { copyAllAsText } from '../../../platform/clipboard/joinedEnds.ts';
import type { ChipViews } from './chipNodeViews.tsx';
import type { PromptEditorOptions } from './editorOptions.ts';
import { composeOverChips } from './composeOverChips.ts';
import { dictatedWordsPlugin } from './dictationAtCaret.ts';
import { fieldLookPlugin, surfaceClasses } from './fieldLook.ts';
import { pastePlugin } from './paste.ts';
import { promptKeys } from './promptKeys.ts';
import { referenceExtension } from './referenceExtensions.ts';

const UNDO_GROUP_MS = 100;

const promptOnlyReferences: ReferenceType[] = [
  'prReference',
  'todoReference',
  'reviewItemReference',
  'quoteReference',
  'canvasSelection',
  'canvasReference',
];

/** “+ milk” stays as it is typed: the Bot would read “- milk”, which takes it off the list. */
const PromptBulletList = BulletList.extend({
  addInputRules() {
    return [wrappingInputRule({ find: /^\s*([-*])\s$/, type: this.type })];
  },
});

export function promptExtensions(
  options: () => PromptEditorOptions,
  { chips, menuPlugins }: { chips: ChipViews; menuPlugins: Plugin[] },
): AnyExtension[] {
  const { surface, mention, skill } = options();
  const isPrompt = surface === 'prompt';
  const classes = surfaceClasses[surface];
  const references: ReferenceType[] = [
    ...(mention ? (['mention'] as const) : []),
    ...(mention || skill ? (['workflowReference'] as const) : []),
    ...(isPrompt ? promptOnlyReferences : []),
  ];
  return [
    // A prompt is plain text for the Bot, so asterisks, backticks and ">" stay as they are typed.
    StarterKit.configure({
      blockquote: false,
      bold: false,
      code: false,
      codeBlock: false,
      heading: false,
      horizontalRule: false,
      italic: false,
      strike: false,
      underline: false,
      trailingNode: false,
      gapcursor: false,
      bulletList: false,
      ...(!isPrompt && { orderedList: false, listItem: false, listKeymap: false }),
      undoRedo: { newGroupDelay: UNDO_GROUP_MS },
      paragraph: { HTMLAttributes: { class: classes.paragraph } },
      link: {
        HTMLAttributes: { class: classes.link },
        openOnClick: false,
        defaultProtocol: 'https',
        linkOnPaste: false,
        shouldAutoLink: isWrittenAsAddress,
      },
    }),
    Extension.create({
      name: 'promptField',
      priority: 1100,
      addProseMirrorPlugins: () => [
        ...menuPlugins,
        fieldLookPlugin(options),
        dictatedWordsPlugin(),
        composeOverChips(),
        selectBeyondText(),
        correctLinks({ canBeNamed: false }),
        copyAllAsText(),
        pastePlugin((files) => options().onFiles?.(files)),
      ],
    }),
    ...(isPrompt ? [PromptBulletList, promptKeys(options)] : []),
    ...references.map((type) => referenceExtension(type, chips.nodeViewOf(type))),
  ];
}
