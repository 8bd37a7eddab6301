import type { Texts } from './texts'

/** The company's privacy policy. */
export const policy: Texts = {
  ru: `<h2>Какие данные мы храним</h2>
<p>Портал хранит ваше имя, рабочие контакты, должность, фотографию профиля и результаты обучения.</p>
<h2>Зачем они нужны</h2>
<p>По этим данным портал подбирает материалы, показывает рейтинг и помогает коллегам связаться с вами. Другим компаниям мы их не передаём.</p>
<h2>Ваши права</h2>
<p>Вы можете узнать, что о вас записано, исправить ошибку или попросить удалить лишнее. Напишите на <a href="mailto:help@bereg.example">help@bereg.example</a>.</p>`,
  en: `<h2>What we keep</h2>
<p>The portal keeps your name, work contacts, position, profile photo and the results of your studies.</p>
<h2>What it is for</h2>
<p>With these the portal chooses materials, shows the rating and helps colleagues to reach you. We pass nothing on to other companies.</p>
<h2>Your rights</h2>
<p>You may see what is recorded about you, correct a mistake or have needless data deleted. Write to <a href="mailto:help@bereg.example">help@bereg.example</a>.</p>`,
  ky: `<h2>Кандай маалыматтарды сактайбыз</h2>
<p>Портал атыңызды, жумуш байланыштарыңызды, кызматыңызды, профилдин сүрөтүн жана окуунун жыйынтыктарын сактайт.</p>
<h2>Алар эмне үчүн керек</h2>
<p>Бул маалыматтар боюнча портал материалдарды тандайт, рейтингди көрсөтөт жана кесиптештериңизге сиз менен байланышууга жардам берет. Башка компанияларга берилбейт.</p>
<h2>Сиздин укуктарыңыз</h2>
<p>Өзүңүз жөнүндө эмне жазылганын биле аласыз, катаны оңдото аласыз же ашыкчасын өчүрүүнү сурана аласыз. <a href="mailto:help@bereg.example">help@bereg.example</a> дарегине жазыңыз.</p>`,
  uz: `<h2>Qanday ma’lumotlarni saqlaymiz</h2>
<p>Portal ismingiz, ish aloqalaringiz, lavozimingiz, profil rasmingiz va o‘qish natijalaringizni saqlaydi.</p>
<h2>Ular nima uchun kerak</h2>
<p>Shu ma’lumotlar asosida portal materiallarni tanlaydi, reytingni ko‘rsatadi va hamkasblarga siz bilan bog‘lanishga yordam beradi. Boshqa kompaniyalarga berilmaydi.</p>
<h2>Huquqlaringiz</h2>
<p>O‘zingiz haqingizda nima yozilganini bilishingiz, xatoni tuzattirishingiz yoki ortiqchasini o‘chirishni so‘rashingiz mumkin. <a href="mailto:help@bereg.example">help@bereg.example</a> manziliga yozing.</p>`,
}

/** The terms of use. */
export const agreement: Texts = {
  ru: `<h2>Кому открыт портал</h2>
<p>Портал открыт сотрудникам «Тёплого берега». Учётная запись личная: не передавайте пароль никому, даже коллегам.</p>
<h2>Как мы общаемся</h2>
<p>Пишите так, как говорили бы с коллегой лично. Публикации с оскорблениями и чужими персональными данными мы удаляем.</p>
<h2>Материалы портала</h2>
<p>Курсы, документы и записи созданы для работы в компании. Не публикуйте их за её пределами.</p>`,
  en: `<h2>Who the portal is for</h2>
<p>The portal is open to the staff of Tyoply Bereg. The account is yours alone: give the password to nobody, not even to colleagues.</p>
<h2>How we talk</h2>
<p>Write the way you would speak to a colleague in person. We delete posts with insults or other people’s personal data.</p>
<h2>Materials of the portal</h2>
<p>Courses, documents and recordings are made for work in the company. Do not publish them outside.</p>`,
  ky: `<h2>Портал кимдерге ачык</h2>
<p>Портал «Тёплый берегдин» кызматкерлерине ачык. Каттоо эсеби жеке: сырсөздү эч кимге, кесиптештерге да бербеңиз.</p>
<h2>Кантип баарлашабыз</h2>
<p>Кесиптешиңиз менен бетме-бет сүйлөшкөндөй жазыңыз. Мазактаган жана башкалардын жеке маалыматтары бар жазууларды өчүрөбүз.</p>
<h2>Порталдын материалдары</h2>
<p>Курстар, документтер жана жазуулар компаниядагы иш үчүн түзүлгөн. Аларды компаниядан тышкары жарыялабаңыз.</p>`,
  uz: `<h2>Portal kimlar uchun</h2>
<p>Portal Tyoply Bereg xodimlari uchun ochiq. Hisob shaxsiy: parolni hech kimga, hatto hamkasblarga ham bermang.</p>
<h2>Qanday muloqot qilamiz</h2>
<p>Hamkasbingiz bilan yuzma-yuz gaplashgandek yozing. Haqoratli va boshqalarning shaxsiy ma’lumotlari bor yozuvlarni o‘chiramiz.</p>
<h2>Portal materiallari</h2>
<p>Kurslar, hujjatlar va yozuvlar kompaniyadagi ish uchun yaratilgan. Ularni tashqarida e’lon qilmang.</p>`,
}
