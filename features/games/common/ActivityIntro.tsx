import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ActivityInfo } from '@/domain/activities/builtInGames';
import { partnerPhoneIntro } from '@/features/activities/answers/partnerPhoneIntro';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { activityPreviewCopy } from '@/features/activities/deck/activityPreviewCopy';
import { gameRules } from '@/features/games/texts/gameRules';
import { speech } from '@/platform/sound/speech';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { AdultCheckbox } from './AdultCheckbox';
import { AudioControls } from './AudioControls';
import { GamePreviewCard } from './GamePreviewCard';

type Props = {
  info: ActivityInfo;
  onStart: () => void;
  /** The text of the card, if `info` has no `previewDescription`. */
  description?: string;
  category?: string;
  /** True for a game: its rules show, or a card if it has no rules. Otherwise this is a task, and its card shows. */
  game?: boolean;
  /** The line that says on which phones it is played. An empty text leaves the line out. */
  deviceHint?: string;
  startTitle?: string;
};

export function ActivityIntro(props: Props) {
  const {
    info,
    onStart,
    category = 'Задание',
    deviceHint = partnerPhoneIntro,
    startTitle = 'Начать',
  } = props;
  const [agreed, setAgreed] = useState(false);
  const adult = info.tier !== 'classic';
  const isGuide = info.id === 'guide';
  const description = activityPreviewCopy(info.previewDescription ?? props.description ?? info.practice);
  const card = { title: info.title, description };

  return (
    <>
      {props.game ? (
        <GamePreviewCard
          {...card}
          rules={gameRules(info.id)}
          minutes={info.minutes}
          category={category}
          adult={adult}
        />
      ) : (
        <ActivityPromptCard
          {...card}
          kindLabel="Задание"
          category={adult && !category.includes('18+') ? `${category} · 18+` : category}
        />
      )}
      {(deviceHint !== '' || isGuide || adult) && (
        <ActivityActions fullWidth order={-1}>
          <View style={styles.notes}>
            {deviceHint ? (
              // With `AdultCheckbox` below it there is no room for larger letters: the hint would reach up to the card.
              <Txt
                size={12}
                color={C.muted}
                maxFontSizeMultiplier={adult ? 1 : GROWTH.panel}
                style={styles.hint}
              >
                {deviceHint}
              </Txt>
            ) : null}
            {isGuide && <AudioControls compact text={`${info.purpose}. ${info.practice}`} />}
            {adult && <AdultCheckbox checked={agreed} onChange={setAgreed} />}
          </View>
        </ActivityActions>
      )}
      <ActivityActions>
        <Button
          title={startTitle}
          disabled={adult && !agreed}
          onPress={() => {
            speech.stop();
            onStart();
          }}
        />
      </ActivityActions>
    </>
  );
}

const styles = StyleSheet.create({
  notes: { gap: 6 },
  hint: { textAlign: 'center' },
});
