/** The texts of the tab "Page help". The name is that of a page, a menu, or a menu entry, such as "DailyJobsStart". */
export const pageHelp: [name: string, english: string, german: string][] = [
  [
    'Home',
    'Your day at a glance. Tap a line to open it, or a heading with an arrow to see the whole list. The arrows at the top show while changes wait to be sent.',
    'Ihr Tag auf einen Blick. Tippen Sie auf eine Zeile, um sie zu öffnen, oder auf eine Überschrift mit Pfeil für die ganze Liste. Die Pfeile ganz oben zeigen, dass Änderungen auf das Senden warten.',
  ],
  [
    'Daily',
    'The tasks of your day, in their order. <b>Next</b> leads from one to the other. A tap on the circle of a task sets it by hand; a list of questions is finished by its answers.',
    'Die Aufgaben Ihres Tages der Reihe nach. <b>Weiter</b> führt von einer zur nächsten. Ein Tipp auf den Kreis setzt eine Aufgabe von Hand; eine Prüfliste wird durch ihre Antworten fertig.',
  ],
  [
    'Jobs',
    'All that belongs to the job named under the title. Numbered lines are the tasks of this visit: <b>Next</b> leads through them. The rest is under <b>Menu</b>, <b>Job Menu</b>.',
    'Alles zu dem Auftrag, der unter dem Titel steht. Zeilen mit Nummer sind die Aufgaben dieses Termins: <b>Weiter</b> führt hindurch. Der Rest steht unter <b>Menü</b>, <b>Menü des Auftrags</b>.',
  ],
  [
    'Client',
    'These questions are for the customer. When they are answered, please give the phone back to the crew: leaving takes the password of the office.',
    'Diese Fragen sind für den Kunden. Geben Sie das Gerät danach bitte dem Team zurück: Zum Verlassen braucht es das Passwort des Büros.',
  ],
  [
    'Warehouse',
    '<b>Search objects</b> tells where something stands. <b>Locate</b> books objects to another place.',
    '<b>Objekte suchen</b> sagt, wo etwas steht. <b>Einlagern</b> bucht Objekte auf einen anderen Platz.',
  ],
  [
    'Tools',
    'What is seldom needed: your password, removing old jobs from this device, setting it up again. A backup is made on the login page.',
    'Was selten gebraucht wird: Ihr Passwort, alte Aufträge vom Gerät nehmen, es neu einrichten. Eine Sicherung machen Sie auf der Anmeldeseite.',
  ],
  [
    'diarySearch',
    'Your entries of a day or a week. Tap one to read what is planned. Work is started from <b>Today</b>, <b>Jobs</b>.',
    'Ihre Termine eines Tages oder einer Woche. Tippen Sie auf einen, um zu lesen, was geplant ist. Die Arbeit beginnt unter <b>Heute</b>, <b>Aufträge</b>.',
  ],
  [
    'DailyJobsStart',
    '<b>Start</b> begins an entry and opens its tasks. When they are all finished, the entry is completed. A tap on <b>Started</b> completes it by hand.',
    '<b>Start</b> beginnt einen Termin und öffnet seine Aufgaben. Sind alle fertig, ist er erledigt. Ein Tipp auf <b>Begonnen</b> erledigt ihn von Hand.',
  ],
  [
    'diarySummary',
    'What is planned for this entry: times, places, crew and goods. Its job is now the current one; its pages are under <b>Menu</b>, <b>Job Menu</b>.',
    'Was für diesen Termin geplant ist: Zeiten, Orte, Team und Gut. Sein Auftrag ist jetzt gewählt; dessen Seiten stehen unter <b>Menü</b>, <b>Menü des Auftrags</b>.',
  ],
  [
    'diaryDetails',
    'One entry of the diary. If it is the one that you have started, leaving this page completes it.',
    'Ein Termin aus dem Kalender. Haben Sie ihn begonnen, ist er erledigt, sobald Sie diese Seite verlassen.',
  ],
  [
    'jobs',
    'The jobs on this device. Tap one to work on it. One that is missing is fetched by its number under <b>Menu</b>, <b>Sync</b>.',
    'Die Aufträge auf diesem Gerät. Tippen Sie auf einen, um daran zu arbeiten. Fehlt einer, holen Sie ihn mit seiner Nummer unter <b>Menü</b>, <b>Abgleich</b>.',
  ],
  [
    'jobDetails',
    'The customer, the dates and both addresses. <b>Edit</b> changes the part that it stands in; the office gets the change with the next sync.',
    'Der Kunde, die Termine und beide Adressen. <b>Bearbeiten</b> ändert den Teil, in dem es steht; das Büro erhält die Änderung beim nächsten Abgleich.',
  ],
  [
    'jobNotes',
    'What the office and the crew have noted on this job. <b>Edit</b> lets you write your own.',
    'Was Büro und Team zu diesem Auftrag notiert haben. Mit <b>Bearbeiten</b> schreiben Sie selbst etwas dazu.',
  ],
  [
    'Inventory',
    'Tap <b>Add</b>, choose a room, and tap what stands in it. <b>Est</b> is the estimate of the survey, <b>Act</b> what was really packed. Tap a line to see what can be done with it.',
    'Tippen Sie auf <b>Hinzufügen</b>, wählen Sie einen Raum und tippen Sie an, was darin steht. <b>Soll</b> ist die Schätzung der Besichtigung, <b>Ist</b> das wirklich Gepackte. Ein Tipp auf eine Zeile zeigt, was damit geht.',
  ],
  [
    'checkList',
    'Choose a check, such as loading, or add one. Then tap the number of each piece, or scan its label. A second tap takes the tick back. Hold a number to report the piece as missing.',
    'Wählen Sie eine Prüfung, etwa das Beladen, oder legen Sie eine an. Tippen Sie dann die Nummer jedes Stücks an oder scannen Sie sein Etikett. Ein zweiter Tipp nimmt den Haken zurück. Halten Sie eine Nummer gedrückt, um das Stück als fehlend zu melden.',
  ],
  [
    'materials',
    'Cartons, tape and the like: what was estimated and what was used. A tap on a number with a plus adds one. <b>Add</b> books another material.',
    'Kartons, Klebeband und Ähnliches: was geschätzt und was verbraucht wurde. Ein Tipp auf eine Zahl mit Plus zählt eins dazu. <b>Hinzufügen</b> bucht weiteres Material.',
  ],
  [
    'timesheet',
    'The hours of people and vehicles. Tap a line, then <b>Edit</b>, and enter start, break and finish: the hours are worked out for you.',
    'Die Stunden von Personen und Fahrzeugen. Tippen Sie auf eine Zeile, dann auf <b>Bearbeiten</b>, und tragen Sie Beginn, Pause und Ende ein: Die Stunden werden ausgerechnet.',
  ],
  [
    'review',
    'Answer the questions from the top. Each answer is kept, so you can leave and come back. The task is finished when none is missing.',
    'Beantworten Sie die Fragen von oben nach unten. Jede Antwort bleibt erhalten, Sie können also später weitermachen. Die Aufgabe ist fertig, wenn keine mehr fehlt.',
  ],
  [
    'files',
    'Photos, signatures and papers. Tap one to see it. The last button in its line sends it to the office at once.',
    'Fotos, Unterschriften und Papiere. Tippen Sie auf eine Datei, um sie zu sehen. Der letzte Knopf in ihrer Zeile sendet sie sofort ans Büro.',
  ],
  [
    'reports',
    'Tap a report to see it and, where it asks for that, to have it signed. Those of the first list need no network. Earlier ones are under <b>Saved</b>.',
    'Tippen Sie auf einen Bericht, um ihn zu sehen und, wo vorgesehen, unterschreiben zu lassen. Die der ersten Liste brauchen kein Netz. Frühere stehen unter <b>Gespeichert</b>.',
  ],
  [
    'account',
    'What the job costs and what was paid. <b>Add</b> books a charge. <b>Receipt</b> takes a payment and makes its receipt.',
    'Was der Auftrag kostet und was bezahlt ist. <b>Hinzufügen</b> bucht eine Leistung. <b>Quittung</b> nimmt eine Zahlung an und erstellt den Beleg.',
  ],
  [
    'messages',
    'Tap a message to read it; <b>New</b> writes one. Sending needs a network. The button with the name of the folder leads to the others.',
    'Tippen Sie auf eine Nachricht, um sie zu lesen; <b>Neu</b> schreibt eine. Zum Senden braucht es ein Netz. Der Knopf mit dem Namen des Ordners führt zu den anderen.',
  ],
  [
    'sync',
    'The list shows what the office does not have yet. <b>Send</b>, <b>Send All</b> sends it. <b>Receive</b> fetches the jobs of the days, or the job number, entered below.',
    'Die Liste zeigt, was das Büro noch nicht hat. <b>Senden</b>, <b>Alles senden</b> schickt es ab. <b>Empfangen</b> holt die Aufträge der Tage oder der Nummer, die unten stehen.',
  ],
  [
    'settings',
    'Tap a value to change it. Your settings stay yours, also when a colleague logs in on this device.',
    'Tippen Sie auf einen Wert, um ihn zu ändern. Ihre Einstellungen bleiben Ihre, auch wenn sich ein Kollege an diesem Gerät anmeldet.',
  ],
  [
    'locateObject',
    'Scan or type the objects to move, choose their new place with <b>Set Location</b>, and book them there with <b>Locate</b>.',
    'Scannen oder tippen Sie die Objekte, wählen Sie mit <b>Lagerplatz setzen</b> ihren neuen Platz und buchen Sie sie mit <b>Einlagern</b> dorthin.',
  ],
];
