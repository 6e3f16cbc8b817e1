/*
 * Shows the nickname form as an empty form, as a busy one already filled in, and with the photo
 * alone. All three report errors into one line of text at the bottom, where the first form also
 * puts the saved name.
 */
import { useState } from 'react';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { NicknameForm } from '@/features/onboarding/pages/NicknameForm';
import { Txt } from '@/ui/kit/Txt';

export default function NicknameForms() {
  const [told, setTold] = useState('');
  return (
    <Showcase>
      <Exhibit name="Имя и фото">
        <NicknameForm onSave={(name) => setTold(name)} onError={setTold} />
      </Exhibit>
      <Exhibit name="Сохраняется">
        <NicknameForm name="Соня" photo={photo} busy onSave={() => {}} onError={setTold} />
      </Exhibit>
      <Exhibit name="Только фото">
        <NicknameForm mode="photo" photo={photo} hideSubmit onSave={() => {}} onError={setTold} />
      </Exhibit>
      <Txt>{told}</Txt>
    </Showcase>
  );
}

/**
 * The cast holds where the bundler turns an image into an object with a uri; on native platforms
 * require gives a number instead.
 */
const photo = (require('@/assets/photos/pottery.jpg') as { uri: string }).uri;
