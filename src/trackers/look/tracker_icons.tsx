/*
 * Turns the icon numbers that trackers and templates carry into Material icon components, and sets
 * out the icons on offer in titled groups. The rows of trackerIconGroups pass through iconGroup as
 * the module loads; those groups and the pairs of otherIcons are then merged into one map, which
 * iconForCodePoint reads and never changes. Both tables must stand above that map, because it is
 * filled at once from them. TrackerItemIcon reaches this module through a dynamic import and names
 * only its type statically, so the large set of glyphs arrives apart from that component.
 */
import AccessTime from '@mui/icons-material/AccessTime';
import AccountBalance from '@mui/icons-material/AccountBalance';
import AccountBalanceOutlined from '@mui/icons-material/AccountBalanceOutlined';
import AccountBalanceWallet from '@mui/icons-material/AccountBalanceWallet';
import AccountBalanceWalletOutlined from '@mui/icons-material/AccountBalanceWalletOutlined';
import AlarmOutlined from '@mui/icons-material/AlarmOutlined';
import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import AssignmentOutlined from '@mui/icons-material/AssignmentOutlined';
import AttachMoney from '@mui/icons-material/AttachMoney';
import AutoStories from '@mui/icons-material/AutoStories';
import BabyChangingStationOutlined from '@mui/icons-material/BabyChangingStationOutlined';
import Bedtime from '@mui/icons-material/Bedtime';
import BedtimeOutlined from '@mui/icons-material/BedtimeOutlined';
import BookmarkAdded from '@mui/icons-material/BookmarkAdded';
import BookmarkBorder from '@mui/icons-material/BookmarkBorder';
import BookOutlined from '@mui/icons-material/BookOutlined';
import BoyOutlined from '@mui/icons-material/BoyOutlined';
import BrushOutlined from '@mui/icons-material/BrushOutlined';
import BuildOutlined from '@mui/icons-material/BuildOutlined';
import BusinessCenterOutlined from '@mui/icons-material/BusinessCenterOutlined';
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import CalendarToday from '@mui/icons-material/CalendarToday';
import CallOutlined from '@mui/icons-material/CallOutlined';
import CameraAltOutlined from '@mui/icons-material/CameraAltOutlined';
import Celebration from '@mui/icons-material/Celebration';
import ChatOutlined from '@mui/icons-material/ChatOutlined';
import Checkroom from '@mui/icons-material/Checkroom';
import CheckroomOutlined from '@mui/icons-material/CheckroomOutlined';
import ChildCareOutlined from '@mui/icons-material/ChildCareOutlined';
import ChildFriendlyOutlined from '@mui/icons-material/ChildFriendlyOutlined';
import CleaningServicesOutlined from '@mui/icons-material/CleaningServicesOutlined';
import Code from '@mui/icons-material/Code';
import CommentOutlined from '@mui/icons-material/CommentOutlined';
import ComputerOutlined from '@mui/icons-material/ComputerOutlined';
import Construction from '@mui/icons-material/Construction';
import CreditCard from '@mui/icons-material/CreditCard';
import CribOutlined from '@mui/icons-material/CribOutlined';
import CurrencyYuan from '@mui/icons-material/CurrencyYuan';
import DescriptionOutlined from '@mui/icons-material/DescriptionOutlined';
import DirectionsBike from '@mui/icons-material/DirectionsBike';
import DirectionsBus from '@mui/icons-material/DirectionsBus';
import DirectionsCar from '@mui/icons-material/DirectionsCar';
import DirectionsRun from '@mui/icons-material/DirectionsRun';
import DirectionsSubway from '@mui/icons-material/DirectionsSubway';
import DirectionsWalk from '@mui/icons-material/DirectionsWalk';
import DrawOutlined from '@mui/icons-material/DrawOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import EmailOutlined from '@mui/icons-material/EmailOutlined';
import EmojiFoodBeverage from '@mui/icons-material/EmojiFoodBeverage';
import EmojiObjectsOutlined from '@mui/icons-material/EmojiObjectsOutlined';
import EscalatorWarningOutlined from '@mui/icons-material/EscalatorWarningOutlined';
import EventOutlined from '@mui/icons-material/EventOutlined';
import ExploreOutlined from '@mui/icons-material/ExploreOutlined';
import FactCheck from '@mui/icons-material/FactCheck';
import FamilyRestroomOutlined from '@mui/icons-material/FamilyRestroomOutlined';
import FastfoodOutlined from '@mui/icons-material/FastfoodOutlined';
import Favorite from '@mui/icons-material/Favorite';
import FavoriteBorder from '@mui/icons-material/FavoriteBorder';
import FitnessCenter from '@mui/icons-material/FitnessCenter';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import Flight from '@mui/icons-material/Flight';
import ForumOutlined from '@mui/icons-material/ForumOutlined';
import GirlOutlined from '@mui/icons-material/GirlOutlined';
import GroupsOutlined from '@mui/icons-material/GroupsOutlined';
import HeadphonesOutlined from '@mui/icons-material/HeadphonesOutlined';
import Healing from '@mui/icons-material/Healing';
import Height from '@mui/icons-material/Height';
import HomeOutlined from '@mui/icons-material/HomeOutlined';
import HourglassEmpty from '@mui/icons-material/HourglassEmpty';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import Language from '@mui/icons-material/Language';
import LaptopMac from '@mui/icons-material/LaptopMac';
import LibraryBooksOutlined from '@mui/icons-material/LibraryBooksOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import LocalAtm from '@mui/icons-material/LocalAtm';
import LocalCafe from '@mui/icons-material/LocalCafe';
import LocalCafeOutlined from '@mui/icons-material/LocalCafeOutlined';
import LocalDiningOutlined from '@mui/icons-material/LocalDiningOutlined';
import LocalGasStation from '@mui/icons-material/LocalGasStation';
import LocalHospitalOutlined from '@mui/icons-material/LocalHospitalOutlined';
import LocalLaundryServiceOutlined from '@mui/icons-material/LocalLaundryServiceOutlined';
import LocalMallOutlined from '@mui/icons-material/LocalMallOutlined';
import LocalParking from '@mui/icons-material/LocalParking';
import LocalPizzaOutlined from '@mui/icons-material/LocalPizzaOutlined';
import LocalShipping from '@mui/icons-material/LocalShipping';
import LocalTaxi from '@mui/icons-material/LocalTaxi';
import MapOutlined from '@mui/icons-material/MapOutlined';
import MedicationOutlined from '@mui/icons-material/MedicationOutlined';
import MenuBook from '@mui/icons-material/MenuBook';
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import MessageOutlined from '@mui/icons-material/MessageOutlined';
import MicOutlined from '@mui/icons-material/MicOutlined';
import MonetizationOnOutlined from '@mui/icons-material/MonetizationOnOutlined';
import MonitorWeight from '@mui/icons-material/MonitorWeight';
import MonitorWeightOutlined from '@mui/icons-material/MonitorWeightOutlined';
import MovieOutlined from '@mui/icons-material/MovieOutlined';
import MusicNoteOutlined from '@mui/icons-material/MusicNoteOutlined';
import Navigation from '@mui/icons-material/Navigation';
import NightlightRound from '@mui/icons-material/NightlightRound';
import NightsStay from '@mui/icons-material/NightsStay';
import NotificationsOutlined from '@mui/icons-material/NotificationsOutlined';
import PaidOutlined from '@mui/icons-material/PaidOutlined';
import PaletteOutlined from '@mui/icons-material/PaletteOutlined';
import PaymentsOutlined from '@mui/icons-material/PaymentsOutlined';
import PeopleOutlineOutlined from '@mui/icons-material/PeopleOutlineOutlined';
import PersonOutlineOutlined from '@mui/icons-material/PersonOutlineOutlined';
import PetsOutlined from '@mui/icons-material/PetsOutlined';
import PhotoCameraOutlined from '@mui/icons-material/PhotoCameraOutlined';
import PhotoOutlined from '@mui/icons-material/PhotoOutlined';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import Pool from '@mui/icons-material/Pool';
import Psychology from '@mui/icons-material/Psychology';
import Public from '@mui/icons-material/Public';
import PushPinOutlined from '@mui/icons-material/PushPinOutlined';
import Radio from '@mui/icons-material/Radio';
import ReceiptLong from '@mui/icons-material/ReceiptLong';
import RestaurantOutlined from '@mui/icons-material/RestaurantOutlined';
import Savings from '@mui/icons-material/Savings';
import SavingsOutlined from '@mui/icons-material/SavingsOutlined';
import Schedule from '@mui/icons-material/Schedule';
import School from '@mui/icons-material/School';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import SelfImprovement from '@mui/icons-material/SelfImprovement';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import ShareOutlined from '@mui/icons-material/ShareOutlined';
import ShoppingBagOutlined from '@mui/icons-material/ShoppingBagOutlined';
import ShoppingCart from '@mui/icons-material/ShoppingCart';
import ShoppingCartCheckout from '@mui/icons-material/ShoppingCartCheckout';
import ShoppingCartOutlined from '@mui/icons-material/ShoppingCartOutlined';
import ShowChart from '@mui/icons-material/ShowChart';
import Spa from '@mui/icons-material/Spa';
import SportsBasketball from '@mui/icons-material/SportsBasketball';
import SportsEsports from '@mui/icons-material/SportsEsports';
import SportsMartialArts from '@mui/icons-material/SportsMartialArts';
import SportsSoccer from '@mui/icons-material/SportsSoccer';
import SportsTennis from '@mui/icons-material/SportsTennis';
import StarOutlineOutlined from '@mui/icons-material/StarOutlineOutlined';
import Terminal from '@mui/icons-material/Terminal';
import Theaters from '@mui/icons-material/Theaters';
import ThumbUpOutlined from '@mui/icons-material/ThumbUpOutlined';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import TipsAndUpdatesOutlined from '@mui/icons-material/TipsAndUpdatesOutlined';
import ToysOutlined from '@mui/icons-material/ToysOutlined';
import Train from '@mui/icons-material/Train';
import Translate from '@mui/icons-material/Translate';
import TrendingDown from '@mui/icons-material/TrendingDown';
import TrendingUp from '@mui/icons-material/TrendingUp';
import Tv from '@mui/icons-material/Tv';
import VideoCallOutlined from '@mui/icons-material/VideoCallOutlined';
import VideogameAssetOutlined from '@mui/icons-material/VideogameAssetOutlined';
import WaterDrop from '@mui/icons-material/WaterDrop';
import WaterDropOutlined from '@mui/icons-material/WaterDropOutlined';
import WbSunny from '@mui/icons-material/WbSunny';
import Weekend from '@mui/icons-material/Weekend';
import WorkOutlineOutlined from '@mui/icons-material/WorkOutlineOutlined';
import YardOutlined from '@mui/icons-material/YardOutlined';

/**
 * Taken from one icon but good for each import above, since the Material icons share one component
 * type. ShowChart is the natural sample because it is also the fallback, so a lookup and its
 * fallback have the same type. TypeScript keeps types and values apart, which is why the property
 * and the destructured variables below can be called Icon too without hiding this type where it is
 * used in an annotation.
 */
type Icon = typeof ShowChart;

/**
 * An icon on offer, with the number as its lasting identity: the component cannot be stored, and
 * the label is only text. Changing or deleting the number of a row therefore changes what existing
 * items show. If the row of 0xe364 went away, an item holding 0xe364 would turn from a label into
 * the chart. To take an icon off the choice without that effect, move its number and component to
 * otherIcons, which needs no label because nothing there is offered.
 */
interface TrackerIcon {
  /**
   * The number that is stored: the place of the glyph in the edition of the icon font that numbers its glyphs by name.
   */
  readonly codePoint: number;
  /**
   * The component itself and not a drawn element, so each place that shows the icon makes an
   * element of its own with its own props. The capital letter matters once the property is
   * destructured: JSX reads a tag in lower case as an HTML element, so a variable called icon
   * could not be drawn as a tag by that name.
   */
  readonly Icon: Icon;
  /** Names the icon for those who cannot see it. */
  readonly label: string;
}

/**
 * One titled block of the choice. A number is unique within its group but not across the groups:
 * 0xe25c, the heart, stands in both 生活日常 and 运动健康. Code that walks through all groups must not use
 * the number alone as a key, and a comparison with the number of an item finds the heart twice.
 * Both places name the same component, so the lookup by number gives one answer whichever of them
 * is meant.
 */
export interface TrackerIconGroup {
  /**
   * Chinese text for display. Neither the map nor iconForCodePoint looks at it, so a title can be
   * reworded, or a row moved to another group, without any effect on the icons that items already
   * have. The titles differ from one another at present, which lets them serve as keys for the
   * groups.
   */
  readonly title: string;
  /**
   * Kept in the order in which the rows are written, so moving a row changes its place in the
   * choice and nothing else. The readonly marks here and on the fields hold at compile time only;
   * the arrays are not frozen. A change forced on them at run time would also miss the lookup,
   * because the map copies its pairs once while the module loads.
   */
  readonly icons: readonly TrackerIcon[];
}

/** The icons that an item can be given. */
export const trackerIconGroups: readonly TrackerIconGroup[] = [
  iconGroup('生活日常', [
    [0xe364, LabelOutlined, '标签'],
    [0xf107, HomeOutlined, '家'],
    [0xe25c, FavoriteBorder, '爱心'],
    [0xe5fd, StarOutlineOutlined, '星星'],
    [0xf175, LocalCafeOutlined, '咖啡'],
    [0xf316, RestaurantOutlined, '餐厅'],
    [0xf188, LocalPizzaOutlined, '披萨'],
    [0xef0f, CakeOutlined, '蛋糕'],
    [0xf049, FastfoodOutlined, '快餐'],
    [0xf178, LocalDiningOutlined, '刀叉'],
    [0xe42f, NightlightRound, '月亮'],
    [0xeecb, BedtimeOutlined, '夜晚'],
    [0xf1c2, MenuBookOutlined, '打开的书'],
    [0xeedf, BookOutlined, '书'],
    [0xf160, LibraryBooksOutlined, '书架'],
    [0xf37f, ShoppingCartOutlined, '购物车'],
    [0xf37d, ShoppingBagOutlined, '购物袋'],
    [0xf182, LocalMallOutlined, '手提袋'],
    [0xef4c, CheckroomOutlined, '衣架'],
    [0xef4f, ChildCareOutlined, '儿童'],
    [0xf05c3, BoyOutlined, '男孩'],
    [0xf060c, GirlOutlined, '女孩'],
    [0xf028, EscalatorWarningOutlined, '大人和小孩'],
    [0xf046, FamilyRestroomOutlined, '家庭'],
    [0xef50, ChildFriendlyOutlined, '婴儿车'],
    [0xef91, CribOutlined, '婴儿床'],
    [0xeeb3, BabyChangingStationOutlined, '换尿布'],
    [0xf455, ToysOutlined, '玩具'],
    [0xf285, PetsOutlined, '宠物'],
    [0xef56, CleaningServicesOutlined, '打扫'],
    [0xf180, LocalLaundryServiceOutlined, '洗衣'],
    [0xf4da, YardOutlined, '植物'],
  ]),
  iconGroup('学习工作', [
    [0xf33c, SchoolOutlined, '学位帽'],
    [0xe6f4, WorkOutlineOutlined, '公文包'],
    [0xef0a, BusinessCenterOutlined, '工作包'],
    [0xe369, LaptopMac, '笔记本电脑'],
    [0xef74, ComputerOutlined, '电脑'],
    [0xf00d, EditOutlined, '铅笔'],
    [0xf05ed, DrawOutlined, '绘图'],
    [0xef02, BrushOutlined, '画笔'],
    [0xf24f, PaletteOutlined, '调色板'],
    [0xe176, Code, '代码'],
    [0xf0589, Terminal, '终端'],
    [0xee93, ArticleOutlined, '文章'],
    [0xefae, DescriptionOutlined, '文档'],
    [0xee98, AssignmentOutlined, '作业'],
    [0xe67b, Translate, '翻译'],
    [0xe366, Language, '语言'],
    [0xe4f0, Public, '地球'],
  ]),
  iconGroup('运动健康', [
    [0xe1dc, DirectionsRun, '跑步'],
    [0xe1e1, DirectionsWalk, '步行'],
    [0xe1d2, DirectionsBike, '骑行'],
    [0xe28d, FitnessCenter, '哑铃'],
    [0xe5f2, SportsSoccer, '足球'],
    [0xe5e6, SportsBasketball, '篮球'],
    [0xe5f3, SportsTennis, '网球'],
    [0xe4dc, Pool, '游泳'],
    [0xe56f, SelfImprovement, '冥想'],
    [0xf056f, SportsMartialArts, '武术'],
    [0xf1e2, MonitorWeightOutlined, '体重秤'],
    [0xe25c, FavoriteBorder, '爱心'],
    [0xe304, Healing, '创可贴'],
    [0xf17e, LocalHospitalOutlined, '医院'],
    [0xf1bf, MedicationOutlined, '药品'],
    [0xf0695, WaterDropOutlined, '水滴'],
    [0xe22e, EmojiFoodBeverage, '热饮'],
  ]),
  iconGroup('财务金融', [
    [0xee33, AccountBalanceWalletOutlined, '钱包'],
    [0xf266, PaymentsOutlined, '钞票'],
    [0xe0b2, AttachMoney, '美元'],
    [0xf1dd, MonetizationOnOutlined, '硬币'],
    [0xe19f, CreditCard, '银行卡'],
    [0xf336, SavingsOutlined, '存钱罐'],
    [0xee32, AccountBalanceOutlined, '银行'],
    [0xf24e, PaidOutlined, '付款'],
    [0xe50d, ReceiptLong, '收据'],
    [0xf0568, ShoppingCartCheckout, '结账'],
    [0xe38b, LocalAtm, '取款'],
    [0xf04e3, CurrencyYuan, '人民币'],
    [0xe67f, TrendingUp, '上涨'],
    [0xe67d, TrendingDown, '下跌'],
    [0xe59f, ShowChart, '走势图'],
  ]),
  iconGroup('交通出行', [
    [0xe1d7, DirectionsCar, '汽车'],
    [0xe3a7, LocalTaxi, '出租车'],
    [0xe1d5, DirectionsBus, '公交车'],
    [0xe1dd, DirectionsSubway, '地铁'],
    [0xe675, Train, '火车'],
    [0xe297, Flight, '飞机'],
    [0xe3a6, LocalShipping, '货车'],
    [0xe394, LocalGasStation, '加油'],
    [0xe39d, LocalParking, '停车'],
    [0xe41e, Navigation, '导航'],
    [0xf1ae, MapOutlined, '地图'],
    [0xf2ac, PlaceOutlined, '地点'],
    [0xf037, ExploreOutlined, '指南针'],
  ]),
  iconGroup('娱乐休闲', [
    [0xf1f5, MovieOutlined, '电影'],
    [0xe655, Theaters, '剧院'],
    [0xf1fb, MusicNoteOutlined, '音乐'],
    [0xf0ed, HeadphonesOutlined, '耳机'],
    [0xf1cb, MicOutlined, '麦克风'],
    [0xf48e, VideogameAssetOutlined, '游戏机'],
    [0xe5e8, SportsEsports, '游戏手柄'],
    [0xf29b, PhotoCameraOutlined, '相机'],
    [0xef1e, CameraAltOutlined, '照相'],
    [0xf29e, PhotoOutlined, '照片'],
    [0xf120, ImageOutlined, '图片'],
    [0xe687, Tv, '电视'],
    [0xe502, Radio, '收音机'],
    [0xe149, Celebration, '庆祝'],
    [0xe6e1, Weekend, '沙发'],
  ]),
  iconGroup('社交通讯', [
    [0xe497, PersonOutlineOutlined, '人'],
    [0xe488, PeopleOutlineOutlined, '两个人'],
    [0xf0db, GroupsOutlined, '一群人'],
    [0xef44, ChatOutlined, '聊天'],
    [0xf1c6, MessageOutlined, '消息'],
    [0xf018, EmailOutlined, '邮件'],
    [0xef1a, CallOutlined, '电话'],
    [0xf484, VideoCallOutlined, '视频通话'],
    [0xf0b0, ForumOutlined, '论坛'],
    [0xf378, ShareOutlined, '分享'],
    [0xf440, ThumbUpOutlined, '点赞'],
    [0xef6e, CommentOutlined, '评论'],
    [0xf237, NotificationsOutlined, '铃铛'],
  ]),
  iconGroup('工具图标', [
    [0xe122, CalendarToday, '日历'],
    [0xf02f, EventOutlined, '日程'],
    [0xee66, AlarmOutlined, '闹钟'],
    [0xe03a, AccessTime, '时间'],
    [0xf44a, TimerOutlined, '秒表'],
    [0xe325, HourglassEmpty, '沙漏'],
    [0xe556, Schedule, '时钟'],
    [0xf36e, SettingsOutlined, '设置'],
    [0xef06, BuildOutlined, '扳手'],
    [0xe189, Construction, '工具'],
    [0xe37c, LightbulbOutlined, '灯泡'],
    [0xf01e, EmojiObjectsOutlined, '点子'],
    [0xf0681, TipsAndUpdatesOutlined, '提示'],
    [0xf07b, FlagOutlined, '旗子'],
    [0xe0f4, BookmarkBorder, '书签'],
    [0xf2d7, PushPinOutlined, '图钉'],
  ]),
];

/** Icons that cannot be chosen: those of templates and examples. */
const otherIcons: readonly (readonly [codePoint: number, Icon: Icon])[] = [
  [0xe6d9, WbSunny],
  [0xe0db, Bedtime],
  [0xe3dd, MenuBook],
  [0xe559, School],
  [0xe3fc, MonitorWeight],
  [0xf05a2, WaterDrop],
  [0xe041, AccountBalanceWallet],
  [0xe59c, ShoppingCart],
  [0xe308, Height],
  [0xe38d, LocalCafe],
  [0xe0f3, BookmarkAdded],
  [0xe5d8, Spa],
  [0xe4ef, Psychology],
  [0xe553, Savings],
  [0xe040, AccountBalance],
  [0xe0bf, AutoStories],
  [0xe25b, Favorite],
  [0xe256, FactCheck],
  [0xe430, NightsStay],
  [0xe15d, Checkroom],
];

/**
 * Later pairs replace earlier ones with the same number, so a group would win over otherIcons, and
 * a later group over an earlier one. The heart at 0xe25c is entered twice with the same component,
 * which leaves a single entry. If a number is repeated by mistake with another component, nothing
 * fails: the last one silently wins. Inside flatMap the destructured icons is the list of one
 * group and hides the map being built. The "as const" keeps each pair a tuple, which the Map
 * constructor needs for its types.
 */
const icons = new Map<number, Icon>([
  ...otherIcons,
  ...trackerIconGroups.flatMap(({ icons }) => icons.map(({ codePoint, Icon }) => [codePoint, Icon] as const)),
]);

/** The icon with this number. It is a chart where the number is not known, or none was chosen. */
export function iconForCodePoint(codePoint: number): Icon {
  // For 0xe1dc this gives DirectionsRun, while 0 and 0xe865 are not in the map and give ShowChart.
  // The chart can also be chosen openly, as 0xe59f, so getting ShowChart back does not prove that
  // a number was unknown. The result is never undefined, so callers can draw it without a check.
  // It is the same component reference on each call with the same number; a wrapper made anew per
  // call would look like another component type to React and be mounted afresh on each drawing.
  return icons.get(codePoint) ?? ShowChart;
}

/**
 * Has to stay a function declaration. The table of groups above calls it while the module is still
 * loading, which works because declarations are hoisted together with their bodies; an arrow
 * function in a const at this place would throw a ReferenceError there. The tuple type of the rows
 * fixes the order of number, component and label, so swapped columns do not compile. It cannot
 * tell whether the number belongs to the component beside it, so a wrong number goes unnoticed by
 * the compiler.
 */
function iconGroup(title: string, rows: readonly (readonly [number, Icon, string])[]): TrackerIconGroup {
  // Gives the three columns their names: in 生活日常 the row 0xe364, LabelOutlined, '标签' becomes an
  // object with codePoint 0xe364, Icon LabelOutlined and label '标签'. Order and length are kept,
  // repeated numbers are not filtered out, and an empty list of rows would give a group without
  // icons. Some numbers, such as 0xf05c3, are larger than 0xffff, so whatever carries codePoint
  // needs more than 16 bits.
  return { title, icons: rows.map(([codePoint, Icon, label]) => ({ codePoint, Icon, label })) };
}
