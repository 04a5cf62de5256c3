import type { ComponentProps } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Icon, WorkButton } from '#ui-kit/index.ts';
import { printingTxt } from './texts.ts';

/** What a press prints is its owner's. */
export const PrintGoodCheckButton = (props: ComponentProps<typeof WorkButton>) => (
  <WorkButton
    tabIndex={0}
    {...props}
    testId="button"
    onKeyDown={(event) => {
      // Enter would otherwise finish the screen around it, too.
      if (event.key === 'Enter') event.stopPropagation();
      props.onKeyDown?.(event);
    }}
  >
    <Icon data={Icons.Print24} size={24} aria-hidden="true" />
    {printingTxt('print-good-check-button.label')}
  </WorkButton>
);
