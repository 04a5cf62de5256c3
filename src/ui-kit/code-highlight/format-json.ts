/**
 * Lays JSON out by its tokens: JSON.parse only judges the text, then one pattern cuts it up and a
 * walk with a depth counter puts in the breaks and indents.
 */
export type CodePart = { kind: 'key' | 'text' | 'number' | 'word' | 'plain'; text: string };

/**
 * Loose patterns do, as only valid JSON gets here. A string is taken whole, so braces inside it
 * don't count; whitespace matches nothing and drops out.
 */
const TOKEN = /"(?:[^"\\]|\\.)*"|[-+\d.eE]+|true|false|null|[{}[\]:,]/g;
const INDENT = '    ';

function literalKind(token: string): CodePart['kind'] {
  if (token.startsWith('"')) return 'text';
  return /^[tfn]/.test(token) ? 'word' : 'number';
}

/**
 * JSON text set in lines, each literal as it was written: parsing and writing it again would change long numbers.
 * Any other text comes back unchanged.
 */
export function formatJson(code: string): CodePart[] {
  try {
    JSON.parse(code);
  } catch {
    return [{ kind: 'plain', text: code }];
  }
  const tokens = code.match(TOKEN) ?? [];
  const parts: CodePart[] = [];
  let depth = 0;
  const plain = (text: string) => parts.push({ kind: 'plain', text });
  const newLine = () => plain(`\n${INDENT.repeat(depth)}`);

  tokens.forEach((token, index) => {
    const previous = tokens[index - 1];
    const next = tokens[index + 1];
    if (token === '{' || token === '[') {
      plain(token);
      // An empty pair stays together as {}, and neither bracket touches the depth.
      if (next === '}' || next === ']') return;
      depth++;
      newLine();
    } else if (token === '}' || token === ']') {
      if (previous !== '{' && previous !== '[') {
        // Lowered before the break, so that the bracket lines up with the line that opened it.
        depth--;
        newLine();
      }
      plain(token);
    } else if (token === ',') {
      plain(token);
      newLine();
    } else if (token === ':') plain(': ');
    else parts.push({ kind: next === ':' ? 'key' : literalKind(token), text: token });
  });
  return parts;
}
