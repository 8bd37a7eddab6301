import { notFound, portalModule, refuse, signedIn } from './http'

interface BuilderPage {
  title: string
  js: string[]
  css: string[]
  html: string
}

/** Pages made in a website builder, by id. */
export interface TildaWorld {
  pages: Record<string, BuilderPage>
}

const about = `<main>
  <header><img src="/picture/cover/shop.svg" alt=""><h1>Открываем магазин «Дюны»</h1>
  <p>Двести квадратных метров света, текстиля и посуды на набережной Зеленоградска.</p>
  <nav><a href="#team">Команда</a> <a href="#prices">Цены</a> <a href="#ask">Вопрос</a>
  <a href="/picture/cover/shop.svg">План магазина</a></nav></header>
  <section id="team"><h2>Кого ищем</h2><ul><li>Двух старших продавцов</li><li>Мастера выкладки</li><li>Кладовщика</li></ul>
  <p>Переезд оплачиваем, первые три месяца снимаем квартиру.</p></section>
  <section id="prices"><h2>Цены для своих</h2><p>В первую неделю скидка сотрудника — тридцать процентов.</p></section>
  <section id="ask"><h2>Спросить</h2><form><label>Ваш вопрос <input name="question"></label><button>Отправить</button></form></section>
</main>`

export function exampleTilda(): TildaWorld {
  const dunes = {
    title: 'Магазин «Дюны»',
    js: ['/tilda/pages/page.js'],
    css: ['/tilda/pages/page.css'],
    html: about,
  }
  return { pages: { dunes, 47025: dunes } }
}

export const tilda = portalModule()

tilda.get('/api/v1/tilda/:id', (c) => {
  signedIn(c)
  const data = c.var.world.tilda.pages[c.req.param('id')]
  return data ? c.json({ data }) : refuse(c, 404, notFound)
})

const style = `body{margin:0;font:17px/1.5 system-ui,sans-serif;color:#172124}
header{padding:32px 20px;background:#dcefee}header img{width:100%;border-radius:16px}
h1{font-size:30px;line-height:1.15}section{min-height:70vh;padding:32px 20px}
nav a{margin-right:12px;color:#0f7682}input,button{font:inherit;padding:10px;border-radius:10px;border:1px solid #b9c6c7}`

tilda.get('/tilda/pages/page.css', (c) => c.body(style, 200, { 'Content-Type': 'text/css' }))
tilda.get('/tilda/pages/page.js', (c) =>
  c.body('document.documentElement.lang = "ru"', 200, { 'Content-Type': 'text/javascript' }),
)
