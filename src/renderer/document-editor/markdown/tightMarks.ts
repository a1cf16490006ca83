import { Mark } from '@tiptap/core';
import { StarterKit } from '@tiptap/starter-kit';

/** Signs mark nothing with a blank behind the first or before the last, as in “2 * 3 * 4”, so those stay as typed. */
function tighten<Rule extends { find: unknown }>(rule: Rule): Rule {
  const { find } = rule;
  if (find instanceof RegExp)
    rule.find = new RegExp(`(?!\\s?[*_~]+\\s)${find.source}(?<!\\s[*_~]+)`, find.flags);
  return rule;
}

export const TightStarterKit = StarterKit.extend({
  addExtensions() {
    return (this.parent?.() ?? []).map((extension) =>
      extension instanceof Mark
        ? extension.extend({
            addInputRules() {
              return (this.parent?.() ?? []).map(tighten);
            },
            addPasteRules() {
              return (this.parent?.() ?? []).map(tighten);
            },
          })
        : extension,
    );
  },
});
