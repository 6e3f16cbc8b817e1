import { useLayoutEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  AI_CONSENT_VERSION,
  aiConsentPreferences,
  aiOptionalSources,
  aiPreferences,
  aiWriterNotice,
  defaultAiConsent,
} from '@/domain/ai/aiConsent';
import type { AiOptionalSource, AiPreferences } from '@/domain/records/ai';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { GlassSwitch } from '@/ui/kit/GlassSwitch';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { SwitchRow } from './SwitchRow';

/** Here the person chooses which of their data the server may use to make up questions and activities for the pair. */
export function ProfileAiData() {
  const { state, dispatch } = useApp();
  const person = state.activePerson;
  // Somebody who hasn't decided yet sees the default consent, which is about to be stored for them.
  const shown = defaultAiConsent(state, person) ?? aiPreferences(state, person);
  // Each action carries the whole consent, so two changes within one render must build on each other.
  const last = useRef(shown);
  useLayoutEffect(() => {
    last.current = shown;
  });
  if (!state.aiSelectionAvailable) return null;

  const save = (consent: AiPreferences, source?: AiOptionalSource) => {
    const preferences = { ...consent, consentVersion: AI_CONSENT_VERSION };
    last.current = preferences;
    dispatch({ type: 'AI_PREFERENCES', person, preferences, ...(source && { source }) });
  };
  const allow = (source: AiOptionalSource, allowed: boolean) => {
    const consent = last.current;
    if (consent.enabled) save({ ...consent, sources: { ...consent.sources, [source]: allowed } }, source);
  };
  return (
    <View>
      <Row style={styles.heading}>
        <Txt role="heading" size={20} weight="serif" style={styles.title}>
          Данные для подборок
        </Txt>
        <GlassSwitch
          aria-label="Разрешить персональную подборку"
          value={shown.enabled}
          onValueChange={(enabled) => save(aiConsentPreferences(last.current, enabled))}
        />
      </Row>
      {state.aiWriterOutside && (
        <Txt color={C.muted} style={styles.notice}>
          {aiWriterNotice}
        </Txt>
      )}
      <Card>
        {aiOptionalSources.map(({ id, title }, index) => (
          <SwitchRow
            key={id}
            title={title}
            label={`Учитывать: ${title}`}
            value={shown.enabled && shown.sources[id]}
            disabled={!shown.enabled}
            ruled={index > 0}
            onChange={(allowed) => allow(id, allowed)}
          />
        ))}
      </Card>
    </View>
  );
}

const styles = StyleSheet.create({
  // The padding puts the heading's switch in line with the switches on the card.
  heading: { gap: 14, marginTop: 14, marginBottom: 4, paddingRight: 17 },
  title: { flex: 1 },
  notice: { marginBottom: 12 },
});
