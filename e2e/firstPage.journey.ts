/*
 * Opens the application on a new phone, waits for its first heading and takes a picture.
 */
import { journey } from './journey';

journey('the application opens with its first page', async ({ openPhone, picture }) => {
  const phone = await openPhone();
  await phone.getByRole('heading', { name: 'Удовольствие быть вместе' }).waitFor();
  await picture(phone, 'first-page');
});
