/** PowerShell takes the typographic single quotes for apostrophes. */
export const quotePowerShellLiteral = (text: string): string =>
  `'${text.replace(/['\u2018-\u201b]/g, '$&$&')}'`;

/** Words, and nothing that could end the block early or fail to parse. */
const IS_PLAIN = /^[A-Za-z][\w.]*-[A-Za-z]+( -?[\w./\\]+)*$/;

/** Statements that leave the command in `$__mivrenCommand`. */
export function commandBlock(command: string): string {
  if (IS_PLAIN.test(command)) return `$__mivrenCommand = {\n${command}\n}`;
  // Parsed only now, when the output's encoding has been set, so that a syntax error is readable.
  return `$__mivrenCommandText = [Text.Encoding]::UTF8.GetString([Convert]::FromBase64String('${Buffer.from(command).toString('base64')}'))
$__mivrenParseErrors = $null
$__mivrenCommandAst = [Management.Automation.Language.Parser]::ParseInput($__mivrenCommandText, [ref]$null, [ref]$__mivrenParseErrors)
if ($__mivrenParseErrors.Count -gt 0) {
  foreach ($__mivrenError in $__mivrenParseErrors) { [Console]::Error.WriteLine($__mivrenError.ToString()) }
  exit 1
}
$__mivrenCommand = $__mivrenCommandAst.GetScriptBlock()`;
}
