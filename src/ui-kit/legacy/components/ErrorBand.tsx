/*
 * Renders an alert, which screen readers announce at once, and repeats its text as a tooltip.
 */
import './components.css';

/** A full-width band over a screen. */
export function ErrorHeader({ text, testId = 'error-header' }: { text: string; testId?: string }) {
  return (
    <div role="alert" data-test={testId} className="error-header">
      <div className="text" title={text}>
        {text}
      </div>
    </div>
  );
}
