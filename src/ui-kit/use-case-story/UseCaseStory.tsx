import type { ReactNode } from 'react';
import { Flex } from '../flex/index.ts';
import { Text } from '../text/index.ts';

export type UseCaseStoryProps = { title: string; description?: string; children: ReactNode };

/** One use of a control, for a page of examples. */
export function UseCaseStory({ title, description, children }: UseCaseStoryProps) {
  return (
    <Flex direction="column" gap={16}>
      <div>
        <Text variant="header3">{title}</Text>
        {description}
      </div>
      {children}
    </Flex>
  );
}
