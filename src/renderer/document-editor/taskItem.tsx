import { type Editor, mergeAttributes } from '@tiptap/core';
import { TaskItem, type TaskItemOptions } from '@tiptap/extension-list';
import type { Node } from '@tiptap/pm/model';
import type { CellView } from '../../foundation/resources/cell.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { Checkbox } from '../platform/ui-kit/choices/Checkbox.tsx';
import type { DocumentContext } from './documentContext.ts';
import { text } from './messages.ts';
import type { NodePortals } from './nodePortals.tsx';

interface TaskItemViewDeps {
  portals: NodePortals;
  context: CellView<DocumentContext>;
}

/** In a document that can't be edited, a task can be checked only where the page allows it. */
export const documentTaskItem = ({ portals, context }: TaskItemViewDeps) =>
  TaskItem.extend({
    addNodeView() {
      const { options, name } = this;
      return ({ node: first, editor, getPos, HTMLAttributes }) => {
        let node = first;
        const dom = document.createElement('li');
        const box = document.createElement('span');
        const content = document.createElement('div');
        box.contentEditable = 'false';
        // The focus stays in the text.
        box.addEventListener('mousedown', (event) => event.preventDefault());
        dom.append(box, content);

        const setChecked = (isChecked: boolean) => {
          const position = getPos();
          const isReadOnly = !context.get().editable || !editor.isEditable;
          if (
            position === undefined ||
            (isReadOnly && options.onReadOnlyChecked?.(node, isChecked) === false)
          )
            return;
          editor.view.dispatch(editor.state.tr.setNodeAttribute(position, 'checked', isChecked));
        };
        const draw = () => {
          const attributes = mergeAttributes(options.HTMLAttributes, HTMLAttributes, { 'data-type': name });
          for (const [key, value] of Object.entries(attributes)) dom.setAttribute(key, String(value));
          if (node.attrs.checked === true) dom.dataset.checked = 'true';
          else delete dom.dataset.checked;
          return (
            <TaskCheckbox
              node={node}
              editor={editor}
              context={context}
              options={options}
              onChange={setChecked}
            />
          );
        };
        const portal = portals.open(box, draw());
        return {
          dom,
          contentDOM: content,
          update(next) {
            if (next.type !== node.type) return false;
            node = next;
            portal.draw(draw());
            return true;
          },
          ignoreMutation: ({ target, type }) => type !== 'selection' && !content.contains(target),
          stopEvent: ({ target }) => target instanceof globalThis.Node && box.contains(target),
          destroy: portal.remove,
        };
      };
    },
  });

function TaskCheckbox({
  node,
  editor,
  context,
  options,
  onChange,
}: {
  node: Node;
  editor: Editor;
  context: CellView<DocumentContext>;
  options: TaskItemOptions;
  onChange(isChecked: boolean): void;
}) {
  const say = useTranslate();
  const { editable, isStreaming } = useStore(context);
  const isReadOnly = !editable || !editor.isEditable;
  const words = node.firstChild?.textContent.trim();
  return (
    <Checkbox
      variant="primary"
      checked={node.attrs.checked === true}
      disabled={isStreaming || (isReadOnly && !options.onReadOnlyChecked)}
      aria-label={words || say(text.emptyTask)}
      onCheckedChange={onChange}
    />
  );
}
