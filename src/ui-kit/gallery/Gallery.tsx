/*
 * Puts samples of the kit's controls in one column, split into named sections that can be drawn
 * all together or picked by name. The sections take no properties; those here that need a value to
 * change keep it in their own state. Gallery looks each name up in SECTIONS, wraps the component
 * in a titled story and closes the column with one AlertContainer for the alerts that showAlert
 * raises. Most callbacks only move that sample state or do nothing.
 */
import { type ReactNode, useState } from 'react';
import { Icons } from '../icons/Icons.tsx';
import {
  ActionMenu,
  AlertContainer,
  AppNotification,
  Badge,
  BurgerMenu,
  Button,
  type ButtonView,
  Checkbox,
  Chip,
  Chips,
  CodeHighlight,
  CopyToClipboardButton,
  Countdown,
  Dialog,
  Flex,
  Icon,
  IconButton,
  Image,
  Input,
  InputGroup,
  ipMask,
  Link,
  Loader,
  Modal,
  Notification,
  NumberInput,
  Pager,
  Popover,
  PROGRESS_MODAL_STATUS,
  ProgressModal,
  type ProgressModalStatus,
  portMask,
  Segment,
  Select,
  Switch,
  showAlert,
  Text,
  TextArea,
  type TextVariant,
  TopBarNotification,
  UseCaseStory,
  useMaskedInput,
} from '../index.ts';
import { Assortment, OlderControls, OlderParts } from './OlderControls.tsx';
import { OlderFields, OlderWindows } from './OlderFields.tsx';
import { SettingsWidgets } from './SettingsWidgets.tsx';
import { galleryTxt } from './texts.ts';
import { UnitSelect } from './UnitSelect.tsx';

/**
 * The type keeps unknown views out, but it doesn't notice an absent one: a new ButtonView has to
 * be added here by hand. Buttons goes through the list twice, plain and disabled. The name is also
 * the React key, so it must not repeat.
 */
const VIEWS: ButtonView[] = [
  'primary',
  'secondary',
  'primary-danger',
  'secondary-danger',
  'outlined-info',
  'outlined-notice',
  'outlined-warning',
  'outlined-danger',
  'outlined-grey',
  'transparent-light',
];

/**
 * Wraps onto new lines when the controls don't fit. Buttons nests one Row in another so that the
 * three samples of one size stay together.
 */
function Row({ children }: { children: ReactNode }) {
  return (
    <Flex gap={16} wrap alignItems="center">
      {children}
    </Flex>
  );
}

/**
 * Makes as many columns as there are children: the column flow gives each child a new one, and 1fr
 * shares out the width. Four fields get about a quarter each, three text areas a third. Aligning
 * to the start keeps a short field from being stretched to the height of a neighbour with an error
 * below it.
 */
function Columns({ children }: { children: ReactNode }) {
  return (
    <div style={{ display: 'grid', gridAutoFlow: 'column', gridAutoColumns: '1fr', gap: 24, alignItems: 'start' }}>
      {children}
    </div>
  );
}

/**
 * Each size is shown with icon and text, with an icon alone and while loading. A button that holds
 * only an icon has no text to be named by, so it needs the aria-label. The last button puts a long
 * text into a box of limited width, to show what happens when it doesn't fit on one line.
 */
function Buttons() {
  return (
    <>
      <Row>
        {VIEWS.map((view) => (
          <Button key={view} view={view}>
            {view}
          </Button>
        ))}
      </Row>
      <Row>
        {VIEWS.map((view) => (
          <Button key={view} view={view} disabled>
            {view}
          </Button>
        ))}
      </Row>
      <Row>
        {(['small', 'medium', 'big'] as const).map((size) => (
          <Row key={size}>
            <Button size={size}>
              <Icon data={Icons.Card24} />
              {galleryTxt('pay')}
            </Button>
            <Button size={size} view="secondary" aria-label={galleryTxt('pay')}>
              <Icon data={Icons.Print24} />
            </Button>
            <Button size={size} loading>
              {galleryTxt('pay')}
            </Button>
          </Row>
        ))}
      </Row>
      <Row>
        <BurgerMenu />
        <BurgerMenu hasAlerts testId="menu-button-alert" />
        {(['regular', 'onlyIcon', 'grey', 'info', 'notice', 'warning', 'danger'] as const).map((variant) => (
          <IconButton key={variant} icon={Icons.Close} variant={variant} aria-label={variant} />
        ))}
        <IconButton icon={Icons.Delete} disabled aria-label="disabled" />
        <IconButton icon={Icons.Delete} size="medium" aria-label="medium" />
        <Link>{galleryTxt('cancel')}</Link>
        <Link disabled>{galleryTxt('cancel')}</Link>
        <CopyToClipboardButton text="4600000000000" />
      </Row>
      <Flex width={360}>
        <Button fullWidth size="medium" view="secondary">
          {galleryTxt('long')}
        </Button>
      </Flex>
    </>
  );
}

/**
 * Width, then height, for icons whose size can't be read from the name, such as the oblong
 * BigWarningSign. An entry here wins over digits in the name. An icon with neither is drawn at 24
 * by 24, so one of another size needs an entry. A key that isn't in Icons doesn't compile.
 */
const ICON_SIZES: Partial<Record<keyof typeof Icons, [number, number]>> = {
  BigWarningSign: [93, 82],
  WarningSign128: [128, 128],
  SuccessSign128: [128, 128],
  CheckSwitch: [18, 18],
  CloseSwitch: [18, 18],
  Loader: [84, 84],
  Search: [16, 16],
  AlertWarningTriangle: [16, 16],
  QrIllustration: [60, 60],
  LoginLogo: [64, 64],
  EmptyBig: [96, 96],
};

function AllIcons() {
  return (
    <Row>
      {Object.entries(Icons).map(([name, data]) => {
        // Digits at the very end of the name give the size: Card24 gives 24, Copy20 gives 20.
        // Delete has none, so match returns null and 24 is used.
        const size = Number(name.match(/\d+$/)?.[0] ?? 24);
        // The pair sets both the drawn size and the viewBox, so a wrong one cuts or shrinks the
        // picture: BigWarningSign gets 93 by 82 and the viewBox "0 0 93 82". The cast is needed
        // because Object.entries gives names as plain strings.
        const [width, height] = ICON_SIZES[name as keyof typeof Icons] ?? [size, size];
        return (
          <Flex key={name} direction="column" alignItems="center" gap={4} minWidth={104}>
            <Icon data={data} width={width} height={height} viewBox={`0 0 ${width} ${height}`} aria-label={name} />
            <Text variant="caption-s">{name}</Text>
          </Flex>
        );
      })}
    </Row>
  );
}

function Fields() {
  // Only the first render's text is kept, so a later change of language doesn't replace it. The
  // clearable field and the disabled one share this state: what is typed in the first shows in the
  // second.
  const [text, setText] = useState(galleryTxt('goods'));
  // A masked field is tied to its mask by the ref alone: the Input gets neither value nor
  // onChange, so this section doesn't know what was typed. Each field needs a hook call of its
  // own.
  const address = useMaskedInput(ipMask);
  const port = useMaskedInput(portMask);
  // Called as a function, not drawn as a component. The error text decides the name as well,
  // 'wrong' with it and 'right' without, so that the two groups on the page don't share one. What
  // InputGroup hands to InputComponent has to be spread onto the Input, or the two lose their
  // connection.
  const group = (errorText?: string) => (
    <InputGroup
      name={errorText ? 'wrong' : 'right'}
      label={galleryTxt('name')}
      required
      description={galleryTxt('hint')}
      errorText={errorText}
      ariaLabel={galleryTxt('name')}
      InputComponent={(field) => <Input {...field} hasClear />}
    />
  );
  return (
    <>
      <Columns>
        {group()}
        {group(galleryTxt('error'))}
        <Input ariaLabel="clear" dataTestId="clear" value={text} onChange={setText} hasClear />
        <Input ariaLabel="disabled" value={text} disabled hasClear />
      </Columns>
      <Columns>
        <Input ariaLabel="large" inputSize="large" placeholder={galleryTxt('hint')} />
        <Input
          ariaLabel="add-ons"
          inputSize="large"
          defaultValue="4600000000000"
          addOnLeft={<Icon data={Icons.Search} size={16} />}
          addOnRight="₽"
        />
        <Input ref={address} ariaLabel="IP" dataTestId="ip" placeholder="192.168.1.1" />
        <Input ref={port} ariaLabel="port" dataTestId="port" placeholder="8080" />
      </Columns>
      <Columns>
        <TextArea ariaLabel="text area" placeholder={galleryTxt('hint')} fullWidth />
        <TextArea ariaLabel="wrong text area" isError defaultValue={galleryTxt('message')} fullWidth />
        <TextArea ariaLabel="disabled text area" disabled defaultValue={galleryTxt('message')} fullWidth />
      </Columns>
    </>
  );
}

function Numbers() {
  const [number, setNumber] = useState(12345.67);
  // Feeds both price fields, the ordinary one and the one marked as wrong, so a change in either
  // shows in the other.
  const [price, setPrice] = useState(1234567);
  const [percent, setPercent] = useState(12.5);
  // Starts with a fraction, which goes with the fractional property of the field below.
  const [quantity, setQuantity] = useState(1.5);
  return (
    <Columns>
      <NumberInput ariaLabel="number" dataTestId="number" value={number} onChange={setNumber} />
      <NumberInput.Price ariaLabel="price" dataTestId="price" value={price} onChange={setPrice} inputSize="large" />
      <NumberInput.Percent ariaLabel="percent" dataTestId="percent" value={percent} onChange={setPercent} />
      <NumberInput.Quantity
        ariaLabel="quantity"
        dataTestAttr="quantity"
        decrementButtonDataTestAttr="quantity-minus"
        incrementButtonDataTestAttr="quantity-plus"
        value={quantity}
        onChange={setQuantity}
        fractional
        showStepper
        inputSize="large"
      />
      <NumberInput.Price ariaLabel="wrong price" isError value={price} onChange={setPrice} />
    </Columns>
  );
}

/**
 * Without the const assertion the values would widen to string and no longer match the 'ru' | 'uz'
 * state in Choices.
 */
const LANGUAGES = [
  { value: 'ru', view: 'RU' },
  { value: 'uz', view: 'UZ' },
] as const;

function Choices() {
  // Drives all three segments: the first two change it, and the disabled third, which has no
  // onChange, follows. It is sample state only and doesn't switch the language of the gallery's
  // texts.
  const [language, setLanguage] = useState<'ru' | 'uz'>('ru');
  // Starts undefined, so no option is chosen and the select has a reason to show its placeholder.
  const [printer, setPrinter] = useState<string>();
  // The checkboxes and switches get at most a defaultChecked, so this section holds no state for
  // them. The select marked as wrong has null for its children: a list without options.
  return (
    <>
      <Row>
        <Checkbox>{galleryTxt('switch')}</Checkbox>
        <Checkbox defaultChecked>{galleryTxt('switch')}</Checkbox>
        <Checkbox error>{galleryTxt('switch')}</Checkbox>
        <Checkbox disabled defaultChecked>
          {galleryTxt('switch')}
        </Checkbox>
        <Switch description={galleryTxt('description')}>{galleryTxt('switch')}</Switch>
        <Switch defaultChecked>{galleryTxt('switch')}</Switch>
        <Switch disabled defaultChecked>
          {galleryTxt('switch')}
        </Switch>
      </Row>
      <Row>
        <Segment aria-label={galleryTxt('name')} options={LANGUAGES} value={language} onChange={setLanguage} />
        <Segment options={LANGUAGES} value={language} onChange={setLanguage} scale="small" />
        <Segment options={LANGUAGES} value={language} disabled scale="small" />
        <Flex width={260}>
          <UnitSelect />
        </Flex>
        <Flex width={260}>
          <Select
            aria-label="search"
            placeholder={galleryTxt('hint')}
            value={printer}
            onChange={setPrinter}
            showSearch
            allowClear
            fullWidth
          >
            <Select.Option value="a">Office Jet 3000</Select.Option>
            <Select.Option value="b">Laser 1020</Select.Option>
          </Select>
        </Flex>
        <Flex width={200}>
          <Select aria-label="wrong select" isError fullWidth placeholder={galleryTxt('unit')}>
            {null}
          </Select>
        </Flex>
        <Flex width={200}>
          <Select aria-label="disabled select" disabled value="a" fullWidth>
            <Select.Option value="a">Laser 1020</Select.Option>
          </Select>
        </Flex>
      </Row>
    </>
  );
}

/**
 * The order here is the order on the page, and each line begins with its variant's name. As with
 * VIEWS, a variant that is absent from the list raises no type error.
 */
const VARIANTS: TextVariant[] = [
  'header1',
  'header2',
  'header3',
  'subtitle',
  'body-xl',
  'body-l',
  'body-m',
  'body-s',
  'caption-s',
  'caption-xs-cap',
];

/**
 * Three sizes by six types give eighteen badges; the tiny ones hold a 3 instead of the type's
 * name. Removing a chip does nothing, so the chips stay. The countdown starts at 60 and leaves the
 * row after a minute. The JSON sample has a 20-digit integer, more than a JavaScript number holds
 * exactly: parsed and printed again, it would lose its last digits.
 */
function Displays() {
  return (
    <>
      <Flex gap={40}>
        <Flex direction="column" gap={4}>
          {VARIANTS.map((variant) => (
            <Text key={variant} variant={variant}>
              {variant} · {galleryTxt('name')} · 1 234 567,89
            </Text>
          ))}
        </Flex>
        <Flex direction="column" gap={16}>
          {(['small', 'medium', 'tiny'] as const).map((size) => (
            <Row key={size}>
              {(['transparent', 'grey', 'info', 'notice', 'success', 'warning'] as const).map((type) => (
                <Badge key={type} type={type} size={size}>
                  {size === 'tiny' ? 3 : type}
                </Badge>
              ))}
            </Row>
          ))}
          <Chips>
            <Chip>04600439930155</Chip>
            <Chip
              onRemove={() => {}}
              removeLabel={galleryTxt('remove')}
              trailingContent={<Badge type="success">OK</Badge>}
            >
              0104600439930155215Qz?9
            </Chip>
            <Chip onRemove={() => {}} removeLabel={galleryTxt('remove')} disabled>
              04600439930155
            </Chip>
          </Chips>
          <Row>
            <Image width={60} height={60} fallbackSrc={Image.FALLBACKS.product} />
            <Loader />
            <Countdown timeoutCount={60000} />
          </Row>
        </Flex>
      </Flex>
      <CodeHighlight code='{"status":"ready","requests":12345678901234567890,"servers":[{"host":"localhost","ok":true}]}' />
    </>
  );
}

// Codes have no place to break a line at.
const MARK = '0104600439930155215Qz?9ABCDEFGH93dGVzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789abcdefghijkl';

function Notices() {
  const message = galleryTxt('message');
  // The same message goes through each type, so that only the look differs. In the grid below,
  // minmax(0, 1fr) lets a column be narrower than its content. With plain 1fr the unbroken MARK
  // could widen its column, and it wouldn't show whether a notice breaks a long code.
  return (
    <>
      {(['notice', 'info', 'warning'] as const).map((type) => (
        <TopBarNotification
          key={type}
          type={type}
          buttonText={galleryTxt('add')}
          onAction={() => {}}
          onClose={() => {}}
        >
          {message}
        </TopBarNotification>
      ))}
      {(['info', 'danger', 'warning', 'transparent'] as const).map((type) => (
        <AppNotification key={type} type={type} actionLabel={galleryTxt('add')} onAction={() => {}} onClose={() => {}}>
          {message}
        </AppNotification>
      ))}
      <Flex gap={16}>
        {(['success', 'info', 'notice', 'warning', 'danger'] as const).map((type) => (
          <Notification key={type} type={type}>
            {message}
          </Notification>
        ))}
      </Flex>
      <div style={{ display: 'grid', gridTemplateColumns: 'repeat(4, minmax(0, 1fr))', gap: 16 }}>
        <Notification>{MARK}</Notification>
        <AppNotification type="danger" onClose={() => {}}>
          {MARK}
        </AppNotification>
        <TopBarNotification type="notice" onClose={() => {}}>
          {MARK}
        </TopBarNotification>
        <InputGroup name="mark" errorText={MARK} InputComponent={(field) => <Input {...field} ariaLabel="mark" />} />
      </div>
    </>
  );
}

function Windows() {
  // Holds one name at a time, so the modal and the progress window can't be open together;
  // undefined means that both are closed.
  const [opened, setOpened] = useState<'modal' | 'progress'>();
  // Kept apart from opened so that the dialog can stand over the modal: the modal's main button
  // sets asked and leaves opened at 'modal'. Any answer resets asked alone, and the modal is still
  // there afterwards.
  const [asked, setAsked] = useState(false);
  const [popover, setPopover] = useState(false);
  // Closing doesn't reset it; each status button sets it anew before the window opens. While it is
  // 'IN_PROGRESS' the window gets no primary action.
  const [status, setStatus] = useState<ProgressModalStatus>('IN_PROGRESS');
  const [price, setPrice] = useState(0);
  const [offset, setOffset] = useState(0);
  const close = () => setOpened(undefined);
  // The windows stay in the tree and are switched by their open property. Only the info toast asks
  // for a countdown. The pager's 250 items by 100 make three pages, the last with 50.
  return (
    <Row>
      <Button onClick={() => setOpened('modal')}>Modal</Button>
      <Button onClick={() => setAsked(true)}>Dialog</Button>
      {Object.values(PROGRESS_MODAL_STATUS).map((next) => (
        <Button
          key={next}
          view="secondary"
          onClick={() => {
            // React applies both updates in one render, so the window opens with the chosen status
            // and doesn't flash the previous one.
            setStatus(next);
            setOpened('progress');
          }}
        >
          {next}
        </Button>
      ))}
      {(['warning', 'error', 'success', 'info'] as const).map((type) => (
        <Button
          key={type}
          view="secondary"
          onClick={() => showAlert({ type, content: galleryTxt('message'), attachCountdown: type === 'info' })}
        >
          {`Toast ${type}`}
        </Button>
      ))}
      <ActionMenu
        dataTestId="action-menu"
        items={[
          { label: galleryTxt('add'), icon: Icons.Plus24, action: () => setOpened('modal') },
          { label: galleryTxt('keep'), icon: Icons.CheckSave24, action: () => {}, disabled: true },
          { label: galleryTxt('remove'), icon: Icons.Delete, action: () => setAsked(true) },
        ]}
      />
      <Popover open={popover} onOpenChange={setPopover} anchorComponent={<Button view="outlined-info">Popover</Button>}>
        <Text variant="body-s">{galleryTxt('hint')}</Text>
      </Popover>
      <Pager pageSize={100} total={250} offset={offset} setOffset={setOffset} className="" />

      <Modal
        open={opened === 'modal'}
        title={galleryTxt('add')}
        okText={galleryTxt('pay')}
        onOk={() => setAsked(true)}
        onClose={close}
        dataTestId="modal"
        options={{ closable: true, overlayClosable: true, actionButton: null }}
      >
        <Flex direction="column" gap={16}>
          <InputGroup
            name="price"
            label={galleryTxt('price')}
            InputComponent={(field) => (
              <NumberInput.Price {...field} value={price} onChange={setPrice} inputSize="large" />
            )}
          />
          <UnitSelect />
        </Flex>
      </Modal>
      <ProgressModal
        open={opened === 'progress'}
        status={status}
        title={galleryTxt('sending')}
        contentText={galleryTxt('sending')}
        onClose={close}
        primaryAction={status === 'IN_PROGRESS' ? undefined : { label: galleryTxt('keep'), onClick: close }}
      />
      <Dialog
        open={asked}
        dataTestId="dialog"
        title={galleryTxt('question')}
        okText={galleryTxt('remove')}
        onOk={() => setAsked(false)}
        onCancel={() => setAsked(false)}
        cancelButton={
          <Button size="medium" view="secondary" onClick={() => setAsked(false)}>
            {galleryTxt('keep')}
          </Button>
        }
      >
        {galleryTxt('answer')}
      </Dialog>
    </Row>
  );
}

/**
 * The key serves as the section's title, its React key and the name that callers pass, so renaming
 * a component here changes all three. The order of the entries is the order on the page when no
 * sections are given.
 */
const SECTIONS = {
  Buttons,
  Fields,
  Numbers,
  Choices,
  Displays,
  Notices,
  Windows,
  AllIcons,
  OlderControls,
  OlderParts,
  OlderFields,
  OlderWindows,
  SettingsWidgets,
  Assortment,
};
/**
 * Derived from the object, so a new entry is accepted as a name at once and an unknown one doesn't
 * compile.
 */
export type SectionName = keyof typeof SECTIONS;

/** Every control in every state: for the eyes of whoever changes one, and for the tests in a browser. */
export function Gallery({ sections = Object.keys(SECTIONS) as SectionName[] }: { sections?: SectionName[] }) {
  // The default covers only a missing list: an empty one draws no section, just the
  // AlertContainer. A name given twice would repeat a React key.
  return (
    <Flex direction="column" gap={40} p={24}>
      {sections.map((name) => {
        // The capital letter matters: JSX takes a lowercase tag for an HTML element and would not
        // draw the component.
        const Section = SECTIONS[name];
        return (
          <UseCaseStory key={name} title={name}>
            <Section />
          </UseCaseStory>
        );
      })}
      <AlertContainer />
    </Flex>
  );
}
