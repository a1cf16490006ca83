import type { Editor } from '@tiptap/core';
import { useEffect, useState } from 'react';
import { searchOf } from '../../document-editor/find.ts';
import { KitFindBar } from '../../platform/app-kit/fields/KitFindBar.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './document.css';

export function DocumentFindBar(props: { editor: Editor; focusNonce: number; onClose(): void }) {
  const { editor, focusNonce, onClose } = props;
  const say = useTranslate();
  const [search, setSearch] = useState(() => searchOf(editor.state));
  useEffect(() => {
    const follow = () => setSearch(searchOf(editor.state));
    editor.on('transaction', follow);
    return () => {
      editor.off('transaction', follow);
      if (!editor.isDestroyed) editor.commands.clearRichTextSearchQuery();
    };
  }, [editor]);
  return (
    <div className="tamb-document-find">
      <KitFindBar
        label={say(text.findInDocument)}
        query={search.query}
        matchCount={search.matches.length}
        currentOrdinal={search.currentIndex + 1}
        focusNonce={focusNonce}
        isFromEnd={false}
        onQueryChange={(query) => editor.commands.setRichTextSearchQuery(query)}
        onStepNext={() => editor.commands.selectNextRichTextSearchResult()}
        onStepPrev={() => editor.commands.selectPreviousRichTextSearchResult()}
        onClose={onClose}
      />
    </div>
  );
}
