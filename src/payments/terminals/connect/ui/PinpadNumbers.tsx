/*
 * Lists the terminal's three numbers under their labels. PinpadActions shows the list when the
 * terminal has told its id; a point-of-sale or serial number that is missing leaves its label with
 * nothing after it.
 */
import { Flex, Text } from '#ui-kit/index.ts';
import { pinpadTxt } from '../texts.ts';

type Props = { posNum?: string; serialNum?: string; terminalId?: string };

export function PinpadNumbers({ posNum = '', serialNum = '', terminalId = '' }: Props) {
  return (
    <Flex direction="column" gap={4}>
      <Text dataTestId="pos-number">
        {pinpadTxt('kaspi-pinpad-info.pos-number-label')} {posNum}
      </Text>
      <Text dataTestId="serial-number">
        {pinpadTxt('kaspi-pinpad-info.serial-number')} {serialNum}
      </Text>
      <Text dataTestId="id-terminal">
        {pinpadTxt('kaspi-pinpad-info.terminal-id')} {terminalId}
      </Text>
    </Flex>
  );
}
