/*
 * Lets the user draw, undo, clear, and choose the colours of brush and background. The stored list
 * is split once into strokes and a background, which are kept apart as state. Edits of either go
 * through `change`, which updates the state and hands the parent the joined list in its stored
 * form. The brush stays outside this path, because it only affects strokes still to come.
 */
import { type ReactNode, type Ref, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { DrawingBoard, type DrawingExport } from './DrawingBoard';
import {
  DRAWING_GRAPHITE,
  type DrawingColor,
  type DrawingStroke,
  drawingBackground,
  drawingBackgroundColors,
  drawingBrushColors,
  drawingStrokes,
  withDrawingBackground,
} from './drawingFormat';

/**
 * Passed on so that a parent can type its `exportHandle` from the same module as the canvas.
 */
export type { DrawingExport };

type Props = {
  /** The whole drawing as it is stored, after every change of it. */
  onChange: (drawing: DrawingStroke[]) => void;
  /** The drawing to go on with. It is read once: another drawing needs another canvas. */
  initialPaths?: readonly DrawingStroke[];
  exportHandle?: Ref<DrawingExport>;
};

export function DrawingCanvas({ onChange, initialPaths = [], exportHandle }: Props) {
  // The background entry is taken out here, so that undo and clear work on strokes alone and can't
  // remove the background.
  const [strokes, setStrokes] = useState(() => drawingStrokes(initialPaths));
  const [background, setBackground] = useState(() => drawingBackground(initialPaths));
  const [brush, setBrush] = useState(DRAWING_GRAPHITE);

  // A ref, since nothing on the screen depends on it. It is set by the first change and stays set,
  // even when undo leads back to the initial drawing.
  const drawn = useRef(false);
  useUnfinished(() => drawn.current);
  // The new values are passed to `onChange` directly, because `strokes` and `background` keep
  // their old ones until the next render. A background chosen before the first stroke shows on the
  // board, but the parent gets an empty list; its entry appears there together with the first
  // stroke.
  const change = (nextStrokes: DrawingStroke[], nextBackground = background) => {
    drawn.current = true;
    setStrokes(nextStrokes);
    setBackground(nextBackground);
    onChange(withDrawingBackground(nextStrokes, nextBackground));
  };

  // Both tools are disabled then: with nothing to remove, a press would still mark the drawing as
  // changed and call `onChange`.
  const empty = strokes.length === 0;
  return (
    <View style={styles.canvas}>
      <DrawingBoard
        strokes={strokes}
        background={background}
        brush={brush}
        onStroke={(stroke) => change([...strokes, stroke])}
        exportHandle={exportHandle}
      />
      <Heading icon="edit-3" title="Кисть">
        <Tool
          label="Отменить штрих"
          icon="corner-up-left"
          size={18}
          disabled={empty}
          onPress={() => change(strokes.slice(0, -1))}
        />
        <Tool label="Очистить холст" icon="trash-2" size={17} disabled={empty} onPress={() => change([])} />
      </Heading>
      <Swatches title="Кисть" colors={drawingBrushColors} radius={18} chosen={brush} onChoose={setBrush} />
      <Heading icon="square" title="Фон" />
      <Swatches
        title="Фон"
        colors={drawingBackgroundColors}
        radius={12}
        chosen={background}
        onChoose={(color) => change(strokes, color)}
      />
    </View>
  );
}

/**
 * The title takes up the free width and so pushes the tools to the right end of the row.
 */
function Heading({ icon, title, children }: { icon: IconName; title: string; children?: ReactNode }) {
  return (
    <Row style={styles.heading}>
      <Icon name={icon} size={15} color={C.sageDark} />
      <Txt size={12} color={C.sageDark} style={styles.title}>
        {title}
      </Txt>
      {children}
    </Row>
  );
}

type ToolProps = { label: string; icon: IconName; size: number; disabled: boolean; onPress: () => void };

/**
 * The button shows only an icon, so the label is its whole name for a screen reader, and the tests
 * find it by that name too.
 */
function Tool({ label, icon, size, disabled, onPress }: ToolProps) {
  return (
    <MotionPressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={[styles.target, styles.tool, disabled && styles.disabled]}
    >
      <Icon name={icon} size={size} color={C.ink} />
    </MotionPressable>
  );
}

type SwatchesProps = {
  title: string;
  colors: readonly DrawingColor[];
  /** The corner radius of the ring around each colour. */
  radius: number;
  /**
   * Compared as exact text. A stored background that isn't among the colours, such as #abcdef,
   * leaves every swatch unselected.
   */
  chosen: string;
  onChoose: (color: string) => void;
};

/**
 * The colours in one list must differ, as they serve as keys. The title goes into each label
 * because both lists have names in common: "Кисть: Белый" and "Фон: Белый". The inner radius is 4
 * smaller, the ring's padding of 2.5 plus its border of 1.5, so that the corners run parallel: 18
 * outside gives 14 inside.
 */
function Swatches({ title, colors, radius, chosen, onChoose }: SwatchesProps) {
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.swatches}>
      {colors.map(({ name, color }) => (
        <MotionPressable
          key={color}
          role="button"
          aria-label={`${title}: ${name}`}
          aria-selected={color === chosen}
          onPress={() => onChoose(color)}
          style={styles.target}
        >
          <View style={[styles.ring, { borderRadius: radius }, color === chosen && styles.chosen]}>
            <View style={[styles.swatch, { borderRadius: radius - 4, backgroundColor: color }]} />
          </View>
        </MotionPressable>
      ))}
    </ScrollView>
  );
}

/**
 * The ring has a transparent border from the start, so choosing a colour doesn't change the size
 * of the swatch. The target of 44 is larger than the visible ring of 36, which makes it easier to
 * hit.
 */
const styles = StyleSheet.create({
  canvas: { width: '100%', gap: 4 },
  heading: { gap: 8, marginTop: 6, paddingLeft: 6 },
  title: { flex: 1 },
  target: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  tool: { borderRadius: 22, backgroundColor: C.cardRaised },
  disabled: { opacity: 0.35 },
  swatches: { flexGrow: 1, justifyContent: 'space-between' },
  ring: { width: 36, height: 36, padding: 2.5, borderWidth: 1.5, borderColor: 'transparent' },
  chosen: { borderColor: C.ink },
  // Without the border, the darkest colours would not show on the page.
  swatch: { flex: 1, borderWidth: 1, borderColor: 'rgba(240,232,222,.22)' },
});
