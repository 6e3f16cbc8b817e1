/*
 * Lets the person add a photo or skip it. The form reports drafts and photos upwards while it is
 * used, and the first button asks it through a ref to confirm. Only a confirmed photo leads to the
 * next step, and only while this page is still mounted. Skipping clears both the draft and the
 * photo first.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { OnboardingQuestionsProps } from '@/features/onboarding/contract/pageProps';
import { nextOnboardingStep, onboardingProgress } from '@/features/onboarding/contract/steps';
import { NicknameForm, type PhotoActions } from '@/features/onboarding/pages/NicknameForm';
import { OnboardingButton } from '@/features/onboarding/pages/OnboardingButton';
import { OnboardingPage } from '@/features/onboarding/pages/OnboardingPage';

export function PhotoQuestion(props: OnboardingQuestionsProps) {
  const { step, avatar, profilePicking, setAvatar, setPhotoDraft } = props;
  const form = useRef<PhotoActions>(null);
  const [editing, setEditing] = useState(false);
  // A ref changes at once, while state would change only with the next render. So a second tap in
  // between is already turned away.
  const confirming = useRef(false);
  // Saving the photo takes a while. Somebody who has left this page before it ends isn't led to the next one.
  const here = useRef(true);
  useEffect(() => {
    // Set here as well as in `useRef`, because React may run the cleanup and then the effect again
    // on the same component, as Strict Mode does in development.
    here.current = true;
    return () => {
      here.current = false;
    };
  }, []);
  const goOn = () => props.setStep(nextOnboardingStep(step));

  const confirm = async () => {
    if (confirming.current) return;
    confirming.current = true;
    const confirmed = await form.current?.confirm();
    confirming.current = false;
    // Without a form, or if it answers false, the person stays on the page and can try again.
    if (confirmed && here.current) goOn();
  };
  const skip = () => {
    // While a photo is being confirmed, skipping does nothing. Otherwise the photo could still
    // arrive after it had been cleared.
    if (confirming.current) return;
    setPhotoDraft();
    setAvatar();
    goOn();
  };

  return (
    <OnboardingPage
      question="Добавь своё фото, его будет видеть твой партнёр"
      step={onboardingProgress(step)}
      onBack={props.back}
      footer={
        <>
          <OnboardingButton
            title="Дальше"
            disabled={profilePicking || (!avatar && !editing)}
            onPress={confirm}
          />
          <OnboardingButton variant="ghost" title="Пропустить" disabled={profilePicking} onPress={skip} />
        </>
      }
    >
      <View style={styles.photo}>
        <NicknameForm
          mode="photo"
          hideSubmit
          name={props.name}
          photo={avatar ?? undefined}
          photoDraft={props.photoDraft}
          photoActionsRef={form}
          onPhotoDraftChange={setPhotoDraft}
          onSave={(_name, photo) => setAvatar(photo)}
          onDraftChange={(_name, photo) => {
            // `setAvatar` without a photo removes the one on the server. So it is called only if the photo has changed.
            if (photo !== (avatar ?? undefined)) setAvatar(photo);
          }}
          onPickingChange={props.setProfilePicking}
          onEditingChange={setEditing}
          onError={props.setError}
        />
      </View>
      {props.problem}
    </OnboardingPage>
  );
}

const styles = StyleSheet.create({
  photo: { flexGrow: 1, justifyContent: 'center', paddingVertical: 28 },
});
