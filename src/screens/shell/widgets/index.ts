export { $offline, close as closeWarning } from './model.ts';
export { Warning } from './Warning.tsx';
