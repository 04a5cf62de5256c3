export { CodeHighlight } from './CodeHighlight.tsx';
