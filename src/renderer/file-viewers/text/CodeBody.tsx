import { languageOfPath } from '../../chat/code/codeFence.ts';
import { DefaultCode } from '../../chat/code/DefaultCode.tsx';
import { CodeHighlighterProvider } from '../../chat/code/tokenizers/tokenizerContext.tsx';
import './textFile.css';

/** A file of code, coloured and with line numbers. */
export const CodeBody = ({ code, name }: { code: string; name: string }) => (
  <CodeHighlighterProvider>
    <div className="tamb-code-file" dir="ltr">
      <DefaultCode
        code={code.replace(/\n$/, '')}
        language={languageOfPath(name)}
        showLineNumbers
        tabSize={2}
      />
    </div>
  </CodeHighlighterProvider>
);
